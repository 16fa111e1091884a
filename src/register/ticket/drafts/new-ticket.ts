import { toast } from '../../../shell/dialogs/notices';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { openRegisterView } from '../../frame/register-navigation';
import { leaveTicket, type TicketStart } from '../ticket-in-hand';
import { isGoneElsewhere } from './ticket-draft';

const KEPT =
  'Unplaced ticket saved on this POS. Click its table to continue; other tickets are shown under their sales channel.';

/** Keeps the ticket and begins a new one. */
export async function newCashierTicket(): Promise<void> {
  if (setTicketAside()) openRegisterView('tables');
}

/** Leaves a ticket that people may still look for, and says where it is; false when it would be lost. */
export function setTicketAside(start?: TicketStart): boolean {
  const isKept = state.cart.length > 0 && !isGoneElsewhere();
  if (!leaveTicket(start)) return false;
  if (isKept) toast(tr(KEPT));
  return true;
}
