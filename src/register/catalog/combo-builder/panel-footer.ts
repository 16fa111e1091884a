/*
 * Draws the footer of the combo builder and keeps it matching what is being edited. The markup is
 * drawn once with a blank remove button, so refreshFooter has to run afterwards to give that
 * button its text and to set what is hidden, pressed or disabled. Both read the shared builder,
 * whose editing is null for the combo as a whole or the id of one open component.
 */
import { Check } from 'lucide';
import { isFixed } from '../../../shared/catalog/combo-groups';
import { html, type Markup, raw } from '../../../shared/page/html';
import { icon } from '../../../shared/page/icon';
import { PRINT_LABELS, type PrintLabel } from '../../../shared/print-label';
import { type Builder, type ComboBuilderOptions, part } from './builder';
import { text } from './builder-texts';

/** Labels and flags of the line, and the way out. */
export function panelFooter({ combo, existing }: ComboBuilderOptions): Markup {
  // A gift flag saved on the line is ignored for such a combo, so the box never comes up ticked
  // while it is disabled.
  const fixedPrice = !!combo.is_non_discounted;
  return html`<footer class="card combo-foot">
    <div class="combo-labels">${raw(PRINT_LABELS.map(labelButton))}</div>
    <div class="combo-flags" data-combo-part="flags">
      ${raw(flag('kitchen_hold', 'Hold', existing?.kitchen_hold))}
      ${raw(flag('is_gift', 'Gift', !fixedPrice && existing?.is_gift, fixedPrice && 'Non-discounted combos cannot be gifted.'))}
      ${raw(flag('is_takeaway', 'Takeaway', existing?.is_takeaway))}
    </div>
    <div class="combo-ways">
      <button type="button" class="button danger" data-combo-action="remove" data-combo-part="remove"></button>
      <button type="button" class="button" data-combo-action="cancel" data-combo-part="cancel">${text('Cancel')}</button>
      <button type="button" class="button primary" data-combo-action="confirm" data-combo-part="confirm">
        ${raw(icon(Check))}${text('Confirm')}
      </button>
    </div>
  </footer>`;
}

function labelButton(label: PrintLabel): Markup {
  return html`<button type="button" class="button" data-combo-action="label" data-label="${label}">${label}</button>`;
}

/**
 * A refusal both disables the box and becomes its tooltip; with false or undefined the box stays
 * usable.
 */
function flag(name: string, caption: string, ticked: boolean | undefined, refusal?: string | false): Markup {
  return html`<label class="choice" ${raw(refusal ? html`title="${text(refusal)}"` : null)}>
    <input type="checkbox" data-combo-part="${name}" ${ticked && 'checked'} ${refusal && 'disabled'}>
    <span>${text(caption)}</span>
  </label>`;
}

/** Brings the footer in step with the board: either the combo's choices, or those of one component. */
export function refreshFooter(builder: Builder): void {
  const { model, options, editing } = builder;
  const component = editing === null ? null : model.byId.get(editing)!;
  part(builder, 'flags').hidden = !!component;
  part(builder, 'cancel').hidden = !component;

  const remove = part(builder, 'remove');
  remove.textContent = text(component ? 'Remove' : 'Remove combo');
  // A fixed component can't be taken out. The combo itself can go only when it is already on the
  // ticket and the caller passed onRemove.
  remove.hidden = component ? isFixed(component) : !(options.existing && options.onRemove);

  const chosen = component ? builder.componentLabel : builder.lineLabel;
  // With no label chosen, null equals no button's label and all of them show as not pressed.
  for (const button of builder.editor.querySelectorAll<HTMLElement>('[data-combo-action="label"]'))
    button.setAttribute('aria-pressed', String(button.dataset['label'] === chosen));

  // The bounds of the whole combo don't hold back the confirming of a single component.
  part<HTMLButtonElement>(builder, 'confirm').disabled = builder.busy || !(component || model.valid());
}

/** Pressing the chosen label again takes it back. */
export function toggleLabel(builder: Builder, label: PrintLabel): void {
  const which = builder.editing === null ? 'lineLabel' : 'componentLabel';
  builder[which] = builder[which] === label ? null : label;
  refreshFooter(builder);
}
