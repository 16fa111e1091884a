import type { GuestSent } from '../../shared/requests/service/guests';
import { tr } from '../frame/language';
import { refreshMenuSession } from '../frame/menu-reading';
import { type RequestFailure, request } from '../frame/menu-request';
import { state } from '../frame/menu-state';
import { tellFailure, toast } from '../frame/notices';
import { storePath } from '../frame/visit';
import { withButtonOff } from '../member/busy-button';
import { applyCustomerStoreInfo, identityChoice, memberSignup } from '../parts';

/** Gives a member a card or a coupon; everybody else is asked to become one first. */
export async function claimOffer(type: 'card' | 'coupon', id: string, button: HTMLButtonElement): Promise<void> {
  if (!state.member) {
    if (type === 'coupon') identityChoice('menu');
    else signUpFor(id);
    return;
  }
  let isTaken = false;
  await withButtonOff(button, async () => {
    await takeOffer(type, id);
    isTaken = true;
  });
  // Without a menu that knows of it, a second press would take another one.
  button.disabled = isTaken;
  if (isTaken && hasOffer(type, id)) applyCustomerStoreInfo(state.data!);
}

/** Gives the member a card or a coupon, and shows the menu as it is with it. */
export async function takeOffer(type: 'card' | 'coupon', id: string): Promise<void> {
  const [path, body, done] =
    type === 'card'
      ? [
          '/members/card',
          { card_type_id: Number(id) } satisfies GuestSent<'POST /members/card'>,
          'Virtual member card added.',
        ]
      : [`/coupons/${encodeURIComponent(id)}/claim`, {}, 'Coupon claimed and ready for checkout.'];
  await request(storePath(path), { method: 'POST', body: JSON.stringify(body) }).catch(async failure => {
    // Without an answer, only the menu tells whether the member has it now.
    const isAnswered = !!(failure as Partial<RequestFailure>).status;
    const isTaken = () => hasOffer(type, id);
    if (isAnswered || !(await refreshMenuSession().then(isTaken, () => false))) throw failure;
  });
  toast(tr(done));
  // The offer is taken, whether or not the menu can be read now.
  await refreshMenuSession().catch(tellFailure);
}

function hasOffer(type: 'card' | 'coupon', id: string): boolean {
  const { available_member_cards: cards = [], coupons = [] } = state.data ?? {};
  if (type === 'coupon')
    return coupons.some(({ public_id, has_active_claim }) => public_id === id && !!has_active_claim);
  return !cards.some(card => String(card.id) === id && !card.owned);
}

function signUpFor(card: string): void {
  memberSignup('menu');
  const choice = document.querySelector<HTMLSelectElement>('#guest-modal [name="card_type_id"]');
  if (choice) choice.value = card;
}
