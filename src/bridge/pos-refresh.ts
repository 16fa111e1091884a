import { ticket } from '../subsystems';

/** Loads the register page anew. The ticket has to be safe first. */
export async function refreshPosPage(): Promise<void> {
  if (ticket.saveCurrentTicketDraft()) location.reload();
}
