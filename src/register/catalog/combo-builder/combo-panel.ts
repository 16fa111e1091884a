/*
 * Mounts the combo dialog over the register's catalog area and wires its events. One `Builder`
 * object carries the state that the other modules read and change: the model, the open component,
 * the price override and the busy flag. `panel` draws only the frame, whose head and board are
 * filled by `renderChoices` or `editComponent`. Presses travel by `data-combo-action` to
 * `PANEL_ACTIONS`. Listeners sit on the section itself, so its content can be redrawn without
 * wiring them again, except for the new price field. `cleanUp` undoes what reaches outside the
 * dialog.
 */
import { X } from 'lucide';
import { acceptAmount } from '../../../shared/money/amount-field';
import { keepFocusInside } from '../../../shared/page/focus';
import { draw, html, type Markup, raw } from '../../../shared/page/html';
import { icon } from '../../../shared/page/icon';
import { followFingers } from '../../../shared/page/steady-list';
import { splitPrintLabel } from '../../../shared/print-label';
import { type Builder, type ComboBuilderOptions, type ComboEditor, part } from './builder';
import { text } from './builder-texts';
import { filterBar, renderChoices } from './choices-board';
import { type ComboModel, createModel } from './combo-model';
import { editComponent, followTopping, takeBackChoice } from './component-editor';
import { leave, PANEL_ACTIONS } from './panel-actions';
import { panelFooter } from './panel-footer';
import { refreshTicketSide, ticketSide } from './ticket-side';

const LANGUAGE_CHANGE = 'zavpos-language-change';

/** Opens the builder over the register's catalog area. It ends when its host closes it. */
export function mount(options: ComboBuilderOptions): { editor: ComboEditor; model: ComboModel } {
  const { container, combo, catalog, existing, componentId } = options;
  const model = createModel(combo, catalog, existing?.combo_selections);
  // Has to run before the editor is appended, or the editor would be among the children that
  // become inert.
  const uncover = coverOthers(container);
  // Reads `builder` only when the event comes, so it can stand before that constant has its value.
  const speakAnew = () => redrawWords(builder);
  // `openedFrom` must be read now, because the close button takes the focus at the end of `mount`.
  const editor = Object.assign(document.createElement('section'), {
    id: 'cashier-product-editor',
    className: 'combo-builder',
    tabIndex: -1,
    openedFrom: document.activeElement,
    // Needs the same function that was added as listener; otherwise a closed builder would go on
    // redrawing itself at every language change.
    cleanUp: () => {
      removeEventListener(LANGUAGE_CHANGE, speakAnew);
      uncover();
    },
  });
  editor.setAttribute('role', 'dialog');
  editor.setAttribute('aria-modal', 'true');
  editor.setAttribute('aria-label', combo.name);
  // The builder has its own words, and names that no language changes.
  editor.dataset['noTranslate'] = '';
  // Precedes `listen`, which looks up the new price field in what is drawn here.
  draw(editor, panel(options, model));

  // `editing` is null while the board shows, else the id of the open component. A `priceOverride`
  // of null becomes undefined, the one value that `comboPrice` takes as no override, so an
  // override of 0 still counts.
  const builder: Builder = {
    options,
    model,
    editor,
    filter: '',
    editing: null,
    scrolled: 0,
    lineLabel: splitPrintLabel(existing?.notes).label,
    componentLabel: null,
    priceOverride: existing?.priceOverride ?? undefined,
    priceApprovalToken: existing?.priceApprovalToken ?? undefined,
    busy: false,
    committed: false,
  };
  listen(builder);
  addEventListener(LANGUAGE_CHANGE, speakAnew);
  container.classList.add('product-editor-open', 'combo-builder-open');
  container.append(editor);
  renderChoices(builder);
  // An id that is not in the combo leaves the board as it is, since `editComponent` then returns
  // at once.
  if (componentId != null) editComponent(builder, Number(componentId));
  editor.querySelector<HTMLElement>('[data-combo-action="close"]')!.focus({ preventScroll: true });
  return { editor, model };
}

/** What was covered gets back the state that it had. */
function coverOthers(container: HTMLElement): () => void {
  // Children that were inert already are left out, so uncovering doesn't wake what somebody else
  // had put to sleep.
  const covered = ([...container.children] as HTMLElement[]).filter(child => !child.inert);
  for (const child of covered) child.inert = true;
  return () => {
    for (const child of covered) child.inert = false;
  };
}

function panel(options: ComboBuilderOptions, model: ComboModel): Markup {
  return html`${raw(ticketSide(options))}
    <header class="combo-board-head">
      <div data-combo-part="head"></div>
      <button type="button" class="button icon-only" data-combo-action="close"
        aria-label="${text('Close combo editor')}">${raw(icon(X))}</button>
    </header>
    <nav class="upright-tabs" data-combo-part="filters" data-no-translate>${raw(filterBar(model))}</nav>
    <div class="combo-board" data-combo-part="board"></div>
    ${raw(panelFooter(options))}`;
}

function listen(builder: Builder): void {
  const { editor } = builder;
  followFingers();
  editor.addEventListener('click', event => {
    // Cancelling the click also keeps a checkbox or radio from changing while work is under way.
    if (builder.busy) {
      event.preventDefault();
      return;
    }
    takeBackChoice(event);
    const button = (event.target as Element).closest<HTMLButtonElement>('[data-combo-action]');
    if (button && !button.disabled) void PANEL_ACTIONS[button.dataset['comboAction']!]!(builder, button);
  });
  editor.addEventListener('change', event => {
    const field = event.target as HTMLInputElement;
    if (field.name === 'combo-topping') followTopping(field);
    // Redrawing for other fields would take the button away that is just being pressed.
    if (field.dataset['comboPart'] === 'is_gift') refreshTicketSide(builder);
  });
  editor.addEventListener('keydown', event => onKey(builder, event));
  // This one is bound to the field and not to the section, so `redrawWords` has to repeat it after
  // drawing.
  acceptNewPrice(builder);
  // Error events of pictures don't bubble; the section hears them only in the capture phase.
  editor.addEventListener('error', event => hidePicture(event.target), true);
}

const acceptNewPrice = (builder: Builder) => acceptAmount(part<HTMLInputElement>(builder, 'new-price'));

/** The page translates its screens by itself; the builder has words of its own. What was typed stays. */
function redrawWords(builder: Builder): void {
  const { editor, options, model, editing } = builder;
  const fields = () => [...editor.querySelectorAll('input')];
  // Values are remembered by place, because drawing replaces the inputs themselves.
  const typed = fields().map(({ value, checked }) => ({ value, checked }));
  draw(editor, panel(options, model));
  acceptNewPrice(builder);
  renderChoices(builder);
  // Uses the `editing` read at the start, since `renderChoices` returns to the board.
  if (editing !== null) editComponent(builder, editing);
  const drawn = fields();
  // The third input gets back what the third one held. With another number of inputs the places no
  // longer match, and nothing is put back.
  if (drawn.length === typed.length) drawn.forEach((field, place) => void Object.assign(field, typed[place]));
  refreshTicketSide(builder);
}

function hidePicture(target: EventTarget | null): void {
  if (target instanceof HTMLImageElement) target.hidden = true;
}

function onKey(builder: Builder, event: KeyboardEvent): void {
  if (builder.busy) {
    event.preventDefault();
  } else if (event.key === 'Escape') {
    event.preventDefault();
    // Keeps handlers further out from acting on the same Escape, which here may only lead from a
    // component back to the board.
    event.stopPropagation();
    leave(builder);
  } else if (event.key === 'Tab') {
    keepFocusInside(builder.editor, event);
  }
}
