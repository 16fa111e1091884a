/*
 * Shows a dialog with confetti for an order whose member has a birthday, if the cashier's profile
 * has the prompt enabled. `maybeCelebrateBirthdayOrder` looks for a fitting order and hands it to
 * `showBirthdayCelebration`, which checks the profile in `state` again but not the day or whether
 * the bill is open. Both rely on marks in `sessionStorage` to leave out orders that were
 * celebrated before.
 */
import { isOpenBill } from '../../shared/bills';
import { html, type Markup, raw } from '../../shared/page/html';
import type { Order, PosData } from '../../shared/records';
import { state } from '../state';
import { tr } from '../texts/language';
import { number } from '../texts/money-text';
import { channelName } from '../texts/name-text';
import { storeDateKey } from '../texts/store-time';
import { closeModal, isDialogOpen, modal } from './dialogs';

const CONFETTI_PIECES = 42;

/** Shows the birthday dialog for an order, once in each browser session. Returns whether it was shown. */
export function showBirthdayCelebration(order: Order, onAcknowledge?: () => void): boolean {
  const enabled = state.cashierProfile?.behavior?.birthday_prompt_enabled;
  if (!enabled || !isBirthdayOrder(order) || isCelebrated(order)) return false;
  // Noted before the dialog opens, so a redraw in the meantime does not bring it up again.
  rememberCelebrated(order);

  const channel = channelName(order.channel || 'order');
  modal({
    title: tr('A birthday member is here! 🎂'),
    subtitle: order.order_number ? `${order.order_number} · ${channel}` : tr('Member birthday'),
    body: celebrationMarkup(order),
    footer: html`<button type="button" class="button primary" data-birthday-acknowledge>${tr('Happy birthday! 🎈')}</button>`,
    locked: true,
  });
  // The dialog closes before the callback runs, so a dialog that the callback opens is not closed
  // along with it.
  document.querySelector('[data-birthday-acknowledge]')?.addEventListener('click', () => {
    closeModal();
    onAcknowledge?.();
  });
  return true;
}

function celebrationMarkup({ member_name, birthday_reward_points: points = 0 }: Order): Markup {
  const pieces = Array.from({ length: CONFETTI_PIECES }, (_, i) => {
    // The places look random but are the same at each drawing: pieces 1, 2 and 3 stand at 37%, 74%
    // and 10% (111 less 101). As 101 is prime, no two of the 42 pieces share a place. The delays
    // run from 0 to 0.56 seconds.
    const place = `--piece: ${i}; --across: ${(i * 37) % 101}%; --delay: ${((i % 9) * 0.07).toFixed(2)}s`;
    return html`<i style="${place}" data-colour="${i % 6}"></i>`;
  });
  // The name stands in the middle of the sentence, so the sentence is translated around it.
  return html`<div class="birthday-celebration">
    <div class="birthday-confetti" aria-hidden="true">${raw(pieces)}</div>
    <div class="birthday-sign" aria-hidden="true">🎉</div>
    <h3>${tr('Wish')} <span data-no-translate>${member_name}</span> ${tr('a happy birthday!')}</h3>
    <p>${tr('This member is celebrating today. Please make their visit feel special.')}</p>
    ${raw(
      points > 0 &&
        html`<p class="birthday-points"><b>${number(points)} ${tr('birthday points')}</b> ${tr('will be added after this order is fully paid.')}</p>`,
    )}
  </div>`;
}

/** Celebrates the newest of today's birthday orders that nobody has celebrated yet, while its guest is still there. */
export function maybeCelebrateBirthdayOrder(posData: Pick<PosData, 'cashierProfile' | 'orders'>): boolean {
  if (!posData?.cashierProfile?.behavior?.birthday_prompt_enabled) return false;
  // The next drawing of the register comes back to it.
  if (isDialogOpen()) return false;
  const today = storeDateKey();
  const isDue = (order: Order) =>
    isBirthdayOrder(order) && storeDateKey(order.create_time) === today && isOpenBill(order);
  // Of two orders with the same time the one earlier in the list wins. With nothing due the result
  // is null, and the function returns false.
  const newest = (posData.orders ?? [])
    .filter(order => isDue(order) && !isCelebrated(order))
    .reduce<Order | null>(
      (latest, order) => (latest && latest.create_time >= order.create_time ? latest : order),
      null,
    );
  return !!newest && showBirthdayCelebration(newest);
}

function isBirthdayOrder(order: Order): boolean {
  return !!order.member_birthday_today && !!order.member_name;
}

/**
 * The outlet belongs to the key: order 12 in outlet 7 is kept as "nalvo.birthday-order.7.12".
 */
function birthdayOrderKey(order: Order): string {
  return `nalvo.birthday-order.${state.storeId}.${order.id}`;
}

function isCelebrated(order: Order): boolean {
  return sessionStorage.getItem(birthdayOrderKey(order)) !== null;
}

function rememberCelebrated(order: Order): void {
  sessionStorage.setItem(birthdayOrderKey(order), '1');
}
