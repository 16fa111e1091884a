import { toast } from '../../../shell/dialogs/notices';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { openRegisterView } from '../../frame/register-navigation';
import { resetCurrentTicket } from '../reset-ticket';
import { saveCurrentTicketDraft } from './ticket-draft';

const KEPT =
  'Unplaced ticket saved on this POS. Click its table to continue; other tickets are shown under their sales channel.';

/** Keeps the ticket and begins a new one. */
export async function newCashierTicket(): Promise<void> {
  if (!saveCurrentTicketDraft()) return;
  const hadLines = state.cart.length > 0;
  resetCurrentTicket();
  if (hadLines) toast(tr(KEPT));
  openRegisterView('tables');
}
