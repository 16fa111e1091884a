/*
 * Lets a user choose labels for an item and keeps their keys as a JSON list in a hidden form
 * field. `markup` gives the empty frame and `mount` starts a `LabelsEditor` in it. The editor's
 * state is the set `chosen`, the list `labels` and whether the choices are open; `draw` renders
 * all of it anew, and `store` copies the set into the field. A change to the set therefore needs
 * both calls. New labels come from a separate dialog and are chosen as soon as they are saved.
 */
import { draw, html, type Markup, raw } from '../../../shared/page/html';
import type { Item } from '../../../shared/records';
import type { Layer } from '../../../shared/screen/layer';
import { whenGone } from '../../../shared/screen/leaving';
import type { Services } from '../../../shared/screen/services';
import { pageLanguage } from '../../../shared/texts/own-words';
import type { ItemLabel } from '../catalog-records';
import { openLabelDialog } from './item-label-dialog';
import { labelWords } from './item-label-texts';

/**
 * The message in `labelWords().limit` names this number too.
 */
const MOST = 20;
const LANGUAGE_CHANGE = 'zavpos-language-change';

/** The marks of an item, such as "Spicy"; `mount` fills it. */
export function markup({ labels_json }: Partial<Item>): Markup {
  // The hidden field lies outside the row that `draw` fills, so redrawing doesn't touch the stored
  // value.
  return html`<section class="item-labels-editor">
    <input type="hidden" name="labels_json" value="${labels_json || '[]'}">
    <div class="form-row" data-item-labels data-no-translate></div>
  </section>`;
}

interface LabelOptions {
  labels?: readonly ItemLabel[];
  storeId: number;
  api: Services['api'];
  /** There is one so far. */
  layout?: 'reference';
  /**
   * Only an explicit false takes the button for a new label away.
   */
  canCreate?: boolean;
  onError?: (message: string) => void;
}

export function mount(form: HTMLFormElement, options: LabelOptions): void {
  const section = form.querySelector<HTMLElement>('.item-labels-editor');
  // A form without the section is left alone.
  if (section) new LabelsEditor(section, options);
}

class LabelsEditor {
  private readonly field: HTMLInputElement;
  private readonly host: HTMLElement;
  /**
   * A copy, since new labels are added to it and the caller's list is read-only.
   */
  private readonly labels: ItemLabel[];
  /**
   * A set keeps the order of choosing and holds each key once. Keys without a known label stay in
   * it, so saving doesn't lose them.
   */
  private readonly chosen: Set<string>;
  private isOpen = false;
  /**
   * Set while the dialog for a new label is open, so that a second one can't be opened.
   */
  private dialog: Layer | null = null;

  constructor(
    private readonly section: HTMLElement,
    private readonly options: LabelOptions,
  ) {
    this.field = section.querySelector<HTMLInputElement>('[name="labels_json"]')!;
    this.host = section.querySelector<HTMLElement>('[data-item-labels]')!;
    this.labels = [...(options.labels ?? [])];
    this.chosen = new Set(keysIn(this.field.value));
    // The listeners sit on the host because the buttons and boxes inside are drawn again and
    // again.
    this.host.addEventListener('click', ({ target }) => this.press(target as Element));
    this.host.addEventListener('change', ({ target }) => this.tick(target as HTMLInputElement));
    section.addEventListener('keydown', event => {
      if (event.key !== 'Escape' || !this.isOpen) return;
      // Only the list closes, not the dialog.
      event.preventDefault();
      event.stopPropagation();
      this.show(false);
      this.focusToggle();
    });
    const redraw = () => this.draw();
    const pressOutside = ({ target }: Event) => {
      if (this.isOpen && !section.contains(target as Node)) this.show(false);
    };
    // This and the next listener sit outside the section and would outlive it, so they are kept by
    // name for removal below.
    addEventListener(LANGUAGE_CHANGE, redraw);
    document.addEventListener('pointerdown', pressOutside);
    whenGone(section, () => {
      removeEventListener(LANGUAGE_CHANGE, redraw);
      document.removeEventListener('pointerdown', pressOutside);
      // The dialog isn't inside the section and would otherwise stay behind, adding labels to an
      // editor that is gone.
      this.dialog?.close();
    });
    // Draws but doesn't store: an unreadable value stays in the field until something is chosen or
    // removed.
    this.draw();
  }

  private press(target: Element): void {
    // Undefined means that no remove button was pressed; an empty key would still count as one.
    const removed = target.closest<HTMLElement>('[data-remove-label]')?.dataset['removeLabel'];
    if (target.closest('[data-labels-toggle]')) {
      this.show(!this.isOpen);
      this.focusToggle();
    } else if (removed !== undefined) {
      this.chosen.delete(removed);
      this.store();
      this.draw();
      this.focusToggle();
    } else if (target.closest('[data-new-label]')) {
      // The list closes even when the limit then keeps the dialog from opening.
      this.show(false);
      this.openDialog();
    }
  }

  private tick(box: HTMLInputElement): void {
    if (box.checked && this.isFull()) {
      // The browser has already ticked the box, so it is put back. The list stays open, and
      // unticking remains possible at the limit.
      box.checked = false;
      return;
    }
    if (box.checked) this.chosen.add(box.value);
    else this.chosen.delete(box.value);
    this.store();
    this.show(false);
    this.focusToggle();
  }

  private openDialog(): void {
    // The order matters: `isFull` shows a message, which would be out of place while a dialog is
    // open.
    if (this.dialog || this.isFull()) return;
    const { storeId, api } = this.options;
    this.dialog = openLabelDialog({
      storeId,
      api,
      known: this.labels,
      added: label => {
        this.labels.push(label);
        // The limit was checked before opening, so there is room for this one.
        this.chosen.add(label.key);
        this.store();
        this.draw();
        this.focusToggle();
      },
      onClose: () => {
        this.dialog = null;
      },
    });
  }

  /**
   * Not a mere question: at 20 or more it also reports the limit. Call it only when a label is
   * about to be added.
   */
  private isFull(): boolean {
    const isFull = this.chosen.size >= MOST;
    if (isFull) this.options.onError?.(labelWords().limit);
    return isFull;
  }

  private store(): void {
    this.field.value = JSON.stringify([...this.chosen]);
    // A value set by a script fires no event of its own; this one bubbles, so listeners on the
    // form learn of the change.
    this.field.dispatchEvent(new Event('input', { bubbles: true }));
  }

  private show(isOpen: boolean): void {
    this.isOpen = isOpen;
    this.draw();
  }

  /**
   * Drawing replaces the button that had the focus, so keyboard users would lose their place
   * without this. Call it after `draw`, not before.
   */
  private focusToggle(): void {
    this.host.querySelector<HTMLElement>('[data-labels-toggle]')?.focus({ preventScroll: true });
  }

  private draw(): void {
    const words = labelWords();
    // Follows the order of choosing, not that of the list. `flatMap` drops the empty array that
    // stands for an unknown key.
    const chosen = [...this.chosen].flatMap(key => this.labels.find(label => label.key === key) ?? []);
    const chips = chosen.map(
      label =>
        html`<span class="chip">${raw(face(label))}<button type="button" data-remove-label="${label.key}" aria-label="${words.remove}: ${titleOf(label)}">×</button></span>`,
    );
    const choices = this.labels.map(
      label =>
        html`<label class="tick-line"><input type="checkbox" class="tick-box" value="${label.key}"${this.chosen.has(label.key) && ' checked'}>${raw(face(label))}</label>`,
    );
    draw(
      this.host,
      html`<h3>${words.title}</h3>
        <button type="button" class="button icon-only plain" data-labels-toggle data-modal-dirty-ignore aria-label="${words.add}" aria-expanded="${String(this.isOpen)}">+</button>
        <div class="chips"${!chips.length && ' hidden'}>${raw(chips)}</div>
        <div class="label-choices" data-modal-dirty-ignore${!this.isOpen && ' hidden'}>${raw(choices)}
          ${raw(this.options.canCreate !== false && html`<button type="button" class="button add" data-new-label>${words.more}</button>`)}
        </div>`,
    );
    // Comes after drawing, because a hidden list has no height to measure.
    if (this.isOpen) this.place();
  }

  /** Where the dialog has more room: below the button, or above the section. */
  private place(): void {
    const body = this.section.closest('.modal-body')?.getBoundingClientRect();
    const choices = this.host.querySelector<HTMLElement>('.label-choices')!;
    const toggle = this.host.querySelector('[data-labels-toggle]')!.getBoundingClientRect();
    // Outside a dialog body there is nothing to measure against, and the list keeps the place its
    // styles give it.
    if (!body) return;
    // The 12 pixels keep the list off the edge.
    const below = body.bottom - toggle.bottom - 12;
    const above = toggle.top - body.top - 12;
    // Opens upwards only if the list doesn't fit below and there is more room above. With 200
    // below, 350 above and a list 600 high, 200 is less than 480 and 350 more than 200, so it goes
    // up.
    const opensUp = below < Math.min(choices.scrollHeight, 480) && above > below;
    choices.classList.toggle('above', opensUp);
    // In that example the height is 350px. It stays between 100 and 480, so with only 60 pixels of
    // room the list still gets 100 and scrolls.
    choices.style.maxHeight = `${Math.min(480, Math.max(100, opensUp ? above : below))}px`;
  }
}

function keysIn(json: string): string[] {
  try {
    const keys: unknown = JSON.parse(json);
    // Numbers become text, so `["a",1]` gives "a" and "1". JSON that is no list, such as `{}`,
    // gives no keys, just like broken JSON.
    return Array.isArray(keys) ? keys.map(String) : [];
  } catch {
    return [];
  }
}

function titleOf(label: ItemLabel): string {
  const own = label.name ?? '';
  // A preset is shown in the page's language, else in English, else by its own name. A label made
  // by the outlet keeps its name in every language. The cast only lets the language code serve as
  // a field name.
  return label.preset ? label[pageLanguage() as 'en'] || label.en || own : own;
}

/**
 * Used for chips and choices alike. The picture comes first and is silent to screen readers, since
 * the title follows it.
 */
function face(label: ItemLabel): Markup {
  const picture = label.image_url
    ? html`<img src="${label.image_url}" alt="">`
    : html`<span aria-hidden="true">${label.icon || '🏷️'}</span>`;
  return html`${raw(picture)}<span>${titleOf(label)}</span>`;
}
