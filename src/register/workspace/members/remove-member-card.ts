/*
 * Takes a card away from a member after asking in a dialog. The wallet is read from the service
 * first, and a missing card or one with a balance ends in a toast before any dialog opens. Once
 * the removal is saved, the member is loaded and shown again.
 */
import { html } from '../../../shared/page/html';
import type { ReplyTo, SentTo } from '../../../shared/requests/service';
import { formDialog } from '../../../shared/screen/form-dialog';
import { toast } from '../../../shell/dialogs/notices';
import { api } from '../../../shell/request/request';
import { save } from '../../../shell/request/save';
import { services } from '../../../shell/services';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { tellFailure } from '../../views/tell-failure';
import { refreshMemberActions } from './members-view';

/** Takes a member's card away, once nothing is left on it. */
export async function removePosMemberCard(memberId: number): Promise<void> {
  // Read once, so that the wallet and the later change concern the same store even if the state
  // moves on meanwhile.
  const { storeId } = state;
  const { data } = await api<ReplyTo<'GET /api/members/{id}/wallet'>>(
    `/api/members/${memberId}/wallet?store_id=${storeId}`,
  );
  const { member, card } = data;
  if (!card) return toast(tr('No card assigned'), 'error');
  if (card.balance > 0) return toast(tr('Spend or refund the card balance before removing it.'), 'error');
  // The null card type is what asks for the removal; the account id says which card is meant, as a
  // member may hold several.
  const fields: SentTo<'PUT /api/members/{id}/card'> = {
    store_id: storeId,
    card_type_id: null,
    member_card_account_id: card.id,
  };
  formDialog(services, {
    title: tr('Remove member card'),
    subtitle: member.name,
    subtitleIsName: true,
    body: html`<p>${tr('Remove this card? The member account, points and history will be kept.')}</p>`,
    submit: tr('Remove member card'),
    save: () => save(`/api/members/${memberId}/card`, { method: 'PUT', fields, done: tr('Member card removed.') }),
    saved: () => tellFailure(refreshMemberActions(memberId)),
  });
}
