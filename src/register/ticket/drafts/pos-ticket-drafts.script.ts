/*
 * Puts the draft store on the global object for other scripts.
 */
import { read, remove, save } from './pos-ticket-drafts';

const ticketDrafts = { read, remove, save };
globalThis.NalvoTicketDrafts = ticketDrafts;

declare global {
  var NalvoTicketDrafts: typeof ticketDrafts | undefined;
}
