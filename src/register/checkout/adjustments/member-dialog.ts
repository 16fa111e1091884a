/*
 * Lets the cashier attach a member to a bill or take the member off, and words the result by what
 * happened to the total. The member list is read anew when the register is online and may do so,
 * otherwise the list in posData serves. Typing in the search redraws the choices from that same
 * list without asking the service again.
 */
import { draw, html, raw } from '../../../shared/page/html';
import type { Member, Order } from '../../../shared/records';
import { sameId } from '../../../shared/row-by-id';
import { rowSearch } from '../../../shared/screen/row-search';
import { soughtPhone } from '../../../shared/texts/phone-search';
import { noteDialog } from '../../../shell/dialogs/dialogs';
import { toast } from '../../../shell/dialogs/notices';
import { can } from '../../../shell/permissions';
import { resource } from '../../../shell/request/request-cache';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { memberSearchText } from '../../workspace/members/members-content';
import { labelled, option } from '../payment/payment-form';
import { adjustmentDialog } from './adjustment-dialog';
import { applyCheckoutAdjustment } from './apply-adjustment';

/** Puts a member on the bill, whose price then holds; or takes the member off. */
export async function openCheckoutMember(order: Order): Promise<void> {
  // Noted before the read, so that a slow answer can't open this dialog over whatever the cashier
  // has turned to meanwhile.
  const isCurrent = noteDialog();
  let members = state.posData?.members ?? [];
  if (!state.offlineMode.active && can('members')) {
    try {
      members = await resource('members', true);
    } catch (failure) {
      if (isCurrent()) toast((failure as Error).message, 'error');
      // A failed read opens no dialog, even when posData still holds an earlier list.
      return;
    }
    if (!isCurrent()) return;
    // Kept for later openings, which use this list when the register is offline.
    if (state.posData) state.posData.members = members;
  }

  const choices = (
    rows: readonly Member[],
    chosen: unknown,
  ) => html`<option value="">${tr('Walk-in customer · normal price')}</option>
    ${raw(rows.map(({ id, name, phone }) => option(id, [name, phone].filter(Boolean).join(' · '), sameId(id, chosen))))}`;
  const form = adjustmentDialog(order, {
    title: 'Member / Harga Member',
    subtitle: 'Attach a member to apply the member price and eligible card benefits.',
    body: html`<label class="field"><input type="search" placeholder="${tr('Name, phone, or email')}" aria-label="${tr('Search members')}" autocomplete="off"></label>
      ${raw(labelled('Member', html`<select name="member">${raw(choices(members, order.member_id))}</select>`))}
      <p class="note">${tr('Non-discounted items always keep their normal price. Member pricing is recalculated across every eligible item.')}</p>`,
    confirm: 'Apply member price',
    onConfirm(form) {
      // The walk-in choice has an empty value, which becomes 0 and then null, and null takes the
      // member off; "42" becomes 42.
      const member_id = Number(new FormData(form).get('member')) || null;
      // The message is a function because it compares the bill from before with the one that comes
      // back.
      return applyCheckoutAdjustment(order, { action: 'member', member_id }, bill => tr(outcome(order, bill)));
    },
  });
  const search = rowSearch(memberSearchText);
  search.begin(members);
  form.querySelector('input')!.addEventListener('input', event => {
    const typed = soughtPhone((event.target as HTMLInputElement).value.trim()).toLowerCase();
    const found = typed ? search.find(typed) : members;
    // Of several, the cashier has to choose; until then the bill keeps the one that it has.
    const isOwn = ({ id }: Member) => sameId(id, order.member_id);
    // A single hit is selected at once. With an empty search box the bill's own member is chosen
    // again, even if a search had selected another.
    const chosen = typed && found.length === 1 ? found[0]!.id : order.member_id;
    // The bill's own member stays among the rows even when the search misses them; otherwise the
    // redrawn select would fall back to the walk-in choice. For a bill with member 5, hits 8 and 9
    // give 5, 8, 9 with 5 chosen, while 8 alone gives 5, 8 with 8 chosen.
    const rows = found.some(isOwn) ? found : [...members.filter(isOwn), ...found];
    draw(form.querySelector('select')!, choices(rows, chosen));
  });
}

/** Not every member has prices of their own, nor has every item. */
function outcome(before: Order, { member_id, grand_total, promotions = [] }: Order): string {
  if (!member_id) return 'Member removed; normal prices restored.';
  // Negative means cheaper: from 100000 to 90000 is -10000 and reports member pricing. From 100000
  // to 105000 the bill costs more, and having fewer promotions than before decides which of the
  // two explanations is given.
  const more = Number(grand_total) - Number(before.grand_total);
  if (!more) return 'Member is on the bill. The total stays the same.';
  if (more < 0) return 'Member pricing applied.';
  return promotions.length < (before.promotions ?? []).length
    ? 'The bill costs more now: its promotion does not combine with what this member gets.'
    : 'The bill costs more now, with this member’s prices.';
}
