/*
 * Reworks a combo form that is already rendered: it relabels the picture editor, mirrors the first
 * picture in the cover button, words the sale switch and lets new fees be added. mountReference is
 * the entry and must run after the markup is in the form, because each step looks its elements up
 * by selector. Fees have no state in variables; they live as JSON in a configuration input, which
 * addFee reads, extends and writes back.
 */
import { html, nodesOf } from '../../../shared/page/html';
import { dialogRoot, whenGone } from '../../../shared/screen/leaving';
import type { Services } from '../../../shared/screen/services';
import { type NewFee, openFeeDialog } from './combo-fee-dialog';

export interface ComboFormOptions extends Pick<Services, 'tr' | 'api'> {
  storeId: number;
  canCreateFees: boolean;
}

/** Fits the picture editor, the switch and the fees of the form to a combo. */
export function mountReference(form: HTMLFormElement, options: ComboFormOptions): void {
  const { tr } = options;
  followFirstPicture(form);
  const gallery = form.querySelector('.item-picture-editor');
  const upload = gallery?.querySelector<HTMLElement>('.picture-upload');
  // The inner elements are asserted with "!", so an upload box without its small, input or span
  // throws here instead of being skipped.
  if (gallery && upload) {
    gallery.querySelector('h3')!.textContent = tr('Item pictures');
    upload.after(upload.querySelector('small')!);
    upload.querySelector('input')!.setAttribute('aria-label', tr('Add pictures'));
    upload.querySelector('span')!.textContent = '＋';
  }
  const sale = form.elements.namedItem('is_for_sale') as HTMLInputElement | null;
  // The label can only be found through sale, so sale is never null inside the condition. A form
  // without the switch changes nothing.
  const followSale = () => {
    const label = sale?.closest('label')?.querySelector('span');
    if (label) label.textContent = tr(sale!.checked ? 'On sale' : 'Off sale');
  };
  sale?.addEventListener('change', followSale);
  followSale();
  mountFees(form, options);
}

/** The large picture is the first one of the gallery, and a press on it adds more. */
function followFirstPicture(form: HTMLFormElement): void {
  const button = form.querySelector<HTMLElement>('[data-combo-picture]');
  if (!button) return;
  // Undefined differs from the empty string, so the first call draws the plus sign even when there
  // is no picture.
  let shown: string | undefined;
  const follow = () => {
    const first = form.querySelector<HTMLImageElement>('[data-item-picture-gallery] img')?.getAttribute('src') ?? '';
    // Without this check, replacing the button's content inside the observed dialog would trigger
    // the observer again, without end.
    if (first === shown) return;
    shown = first;
    button.replaceChildren(nodesOf(first ? html`<img src="${first}" alt="">` : html`＋`));
  };
  button.addEventListener('click', () => form.querySelector<HTMLElement>('[name="_image"]')?.click());
  const observer = new MutationObserver(follow);
  // Watches added and removed nodes, not attributes: a new src on an image that stays in place is
  // not noticed by itself.
  observer.observe(dialogRoot(), { childList: true, subtree: true });
  whenGone(form, () => observer.disconnect());
  follow();
}

function mountFees(form: HTMLFormElement, options: ComboFormOptions): void {
  const { tr, canCreateFees } = options;
  const section = form.querySelector<HTMLDetailsElement>('.catalog-fee-section');
  const button = section?.querySelector<HTMLElement>('[data-manage-fees]');
  if (!section || !button) return;
  section.open = false;
  section.querySelector('summary')?.append(nodesOf(html` <span class="combo-unfold" aria-hidden="true">＋</span>`));
  button.textContent = `+ ${tr('Add')}`;
  button.hidden = !canCreateFees;
  button.addEventListener('click', () => {
    // The fees are read at each press, so those added earlier in the same form are included.
    openFeeDialog(options, configurationOf(section).fees, fee => addFee(section, fee));
  });
}

/** The new fee is chosen at once. It is linked when the combo is saved. */
function addFee(section: HTMLElement, fee: NewFee): void {
  const configuration = configurationOf(section);
  // The spread keeps the other settings in the JSON. This must be written before the change event
  // below, whose listeners may read it.
  configurationField(section).value = JSON.stringify({ ...configuration, fees: [...configuration.fees, fee] });
  const choices = section.querySelector('.catalog-fee-choices')!;
  choices.querySelector('p')?.remove();
  // The value is shown as it is, without grouping: a percentage of 10 gives "10%", another fee of
  // 5000 gives "Rp 5000".
  const rate = fee.calculation === 'percentage' ? `${fee.value}%` : `Rp ${fee.value}`;
  choices.append(
    nodesOf(html`<label class="tick-line"><input type="checkbox" class="tick-box catalog-fee-check" value="${fee.id}" checked>
      <span data-no-translate>${fee.name} <small>${rate}</small></span></label>`),
  );
  // Setting a value or adding nodes from code fires no change event, so one is sent by hand. It
  // bubbles to reach listeners further up the form.
  section.dispatchEvent(new Event('change', { bubbles: true }));
}

function configurationField(section: Element): HTMLInputElement {
  return section.querySelector<HTMLInputElement>('.catalog-fee-configuration')!;
}

/** What the preview of the section counts with. */
function configurationOf(section: Element): { fees: NewFee[] } {
  // Each call parses a fresh object, so changing the result has no effect until it is written back
  // to the field.
  return JSON.parse(configurationField(section).value);
}
