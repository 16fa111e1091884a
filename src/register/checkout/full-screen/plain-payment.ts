/*
 * Fits out a payment form that has no tender panel: it keeps the caption and figure of the amount
 * in step with the amount field, and rebuilds the row of method tiles. The two halves share only
 * the form and the checkout context. What a tile stands for comes from the settings kept as JSON
 * in the form's data attribute, joined to the tile by its method key.
 */
import { field, methodIcon, region } from '../../../shared/checkout/payment-form';
import { balanceDue } from '../../../shared/money/money';
import { html, nodesOf, raw } from '../../../shared/page/html';
import type { PaymentMethod, PaymentType } from '../../../shared/records';
import type { CheckoutReferenceContext } from './checkout-context';

/** Reached by action tiles of their own. */
const NO_TILE: (PaymentType | undefined)[] = ['free', 'points', 'credit'];
/**
 * A type's position here is its tile's rank. Types that are missing from the list come after all
 * of these.
 */
const ORDER: (PaymentType | undefined)[] = ['cash', 'member_card', 'transfer', 'qris', 'card', 'other'];
const LEAST_CELLS = 6;

/** How the bill is paid where the tender panel, which brings all of this itself, is missing. */
export function arrangePlainPayment(form: HTMLFormElement, context: CheckoutReferenceContext): void {
  followAmount(form, context);
  arrangeMethodTiles(form, context);
}

/** The amount due becomes the amount received as soon as they differ. */
function followAmount(form: HTMLFormElement, { order, tr, idr }: CheckoutReferenceContext): void {
  const due = region(form, 'checkout-due');
  const [caption, figure] = [due.querySelector('span')!, due.querySelector('strong')!];
  const amount = field(form, 'amount')!;
  const balance = balanceDue(order);
  const refresh = () => {
    // A disabled field counts as the amount due, whatever it holds. With a balance of 36000, a
    // typed 40000 reads as received; an emptied field counts as 0, so it does too.
    const isDue = amount.disabled || Number(amount.value) === balance;
    caption.textContent = tr(isDue ? 'Receivable' : 'Amount received');
    figure.textContent = idr(amount.disabled ? balance : Number(amount.value));
  };
  refresh();
  // Typing fires this event, but a value set by script doesn't, hence the second listener on the
  // controls.
  amount.addEventListener('input', refresh);
  // The press's own handlers may set the amount.
  region(form, 'checkout-controls').addEventListener('click', () => setTimeout(refresh));
}

function arrangeMethodTiles(form: HTMLFormElement, context: CheckoutReferenceContext): void {
  const host = region(form, 'checkout-method-tiles');
  const methods = configuredMethods(form);
  const typeOf = (tile: HTMLElement) => methods.find(({ key }) => key === tile.dataset['methodKey'])?.type;
  const tiles = [...host.querySelectorAll<HTMLElement>('.method[data-method-key]')];
  // Without tiles the host stays as it is: neither a member card nor placeholders are added.
  if (!tiles.length) return;
  for (const tile of tiles) showIcon(tile, methodIcon(typeOf(tile)), context);

  // A tile whose key matches no configured method has no type; it stays and is ranked last.
  const shown = tiles.filter(tile => !NO_TILE.includes(typeOf(tile)));
  const card = methods.find(({ enabled, type }) => enabled && type === 'member_card');
  if (
    card &&
    Number(field(form, 'member_id')?.value) > 0 &&
    !shown.some(tile => tile.dataset['methodKey'] === card.key)
  )
    shown.push(memberCardTile(card, context));
  // Cash gives 0 and qris 3, while an unlisted or unknown type gives 6. The sort is stable, so
  // tiles of equal rank keep the order they had.
  const rank = (tile: HTMLElement) => {
    const place = ORDER.indexOf(typeOf(tile));
    return place < 0 ? ORDER.length : place;
  };
  shown.sort((one, other) => rank(one) - rank(other));
  // Four tiles get two placeholders; six or more get none.
  const placeholders = Array.from({ length: Math.max(0, LEAST_CELLS - shown.length) }, () =>
    nodesOf(html`<span class="checkout-method-placeholder"></span>`),
  );
  // Drops whatever else the host held, including the tiles filtered out above. The shown tiles are
  // moved, not copied, so their listeners survive.
  host.replaceChildren(...shown, ...placeholders);
}

function configuredMethods(form: HTMLFormElement): PaymentMethod[] {
  // A missing or empty attribute gives no methods, and so does a stored null. Malformed JSON
  // throws.
  const settings = JSON.parse(form.dataset['paymentSettings'] || '{}') as { methods?: PaymentMethod[] } | null;
  return settings?.methods ?? [];
}

function showIcon(tile: HTMLElement, name: string, { icon }: CheckoutReferenceContext): void {
  if (!icon) return;
  tile.querySelector('.icon')?.remove();
  tile.prepend(nodesOf(icon(name)));
}

/** Charging a card begins with its member. */
function memberCardTile(
  { key, name }: PaymentMethod,
  { order, tr, icon, member }: CheckoutReferenceContext,
): HTMLElement {
  const markup = html`<button type="button" class="button method" data-method-key="${key}">${raw(icon?.('member-card'))}<span>${tr(name)}</span></button>`;
  const tile = nodesOf(markup).firstElementChild as HTMLButtonElement;
  // Once anything is paid, say 6000 of 36000, the tile can't be pressed; nor can it where the
  // context brings no member function.
  tile.disabled = !member || Number(order.paid_total) > 0;
  tile.addEventListener('click', () => member?.());
  return tile;
}
