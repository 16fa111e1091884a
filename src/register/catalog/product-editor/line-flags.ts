/*
 * Draws the tick boxes for the flags of a ticket line and reads them back from the form. One table
 * gives the field names, the captions and the type of the result. A product that takes no discount
 * gets its gift box disabled, with the reason as tooltip and hint.
 */
import { html, type Markup, raw } from '../../../shared/page/html';
import type { CartLine, Flag } from '../../../shared/records';
import { languageText, tr } from '../../../shell/texts/language';

/**
 * `as const` keeps the names literal, and `LineFlags` is derived from them: a flag added here
 * won't compile until `readLineFlags` returns it.
 */
const FLAGS = [
  ['kitchen_hold', 'Hold', 'Send to kitchen when the bill closes'],
  ['is_gift', 'Gift', 'Keep the item and charge Rp0'],
  ['is_takeaway', 'Takeaway', 'Print a packing label for kitchen'],
] as const;

export type LineFlags = Record<(typeof FLAGS)[number][0], boolean>;

/** Why a product of a fixed price stays no gift. */
export function posGiftProtectionMessage(): string {
  return languageText({
    en: 'Non-discounted items cannot be gifted.',
    id: 'Item tanpa diskon tidak dapat dijadikan hadiah.',
    'zh-CN': '不可打折商品不能赠送。',
  });
}

/** What else can be said of a ticket line. */
export function posLineFlagControls(
  line: Partial<CartLine> | null | undefined,
  product?: { is_non_discounted?: Flag } | null,
): Markup {
  const boxes = FLAGS.map(([name, label, hint]) => {
    const refusal = name === 'is_gift' && product?.is_non_discounted ? posGiftProtectionMessage() : '';
    // The refusal beats a saved flag, so a line once given away opens unticked and is charged when
    // saved.
    const isOn = !refusal && !!line?.[name];
    return html`<label class="choice line-flag${isOn && ' active'}${refusal && ' unavailable'}" ${raw(!!refusal && html`title="${refusal}"`)}>
      <input type="checkbox" name="${name}" ${isOn && 'checked'} ${refusal && 'disabled'}>
      <span><b>${tr(label)}</b><small>${refusal || tr(hint)}</small></span>
    </label>`;
  });
  return html`<div class="line-flags" role="group" aria-label="${tr('Order labels')}">${raw(boxes)}</div>`;
}

/** Which of the boxes are ticked. */
export function readLineFlags(form: HTMLFormElement): LineFlags {
  // A box that isn't in the form counts as not ticked.
  const isTicked = (name: string) => (form.elements.namedItem(name) as HTMLInputElement | null)?.checked === true;
  return { kitchen_hold: isTicked('kitchen_hold'), is_gift: isTicked('is_gift'), is_takeaway: isTicked('is_takeaway') };
}
