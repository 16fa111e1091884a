import { namedToast, toast } from '../../../shell/dialogs/notices';
import { state } from '../../../shell/state';
import { tr, trAbout } from '../../../shell/texts/language';
import { linkedDraft } from '../drafts/ticket-draft';
import { placeOf } from '../drafts/waiting-tickets';
import { paintCartPanel } from '../panel/ticket-panel';
import { beginTicket, type DraftLink, nextGuest } from '../ticket-in-hand';

/** A ticket whose answer takes so long that its cashier has gone on: its kept copy waits for that. */
export interface LeftTicket {
  draft: DraftLink;
  /** For whom it is. */
  place: string;
  editingOrderId: number | null;
}

const onTheirWay = new Set<string>();

/** Puts the ticket that is being sent aside, and begins the next one. Nothing when it isn't kept anywhere: then it stays. */
export function leaveWhileSent(): LeftTicket | undefined {
  const { editingOrderId = null, cartMeta: meta } = state;
  const draft = linkedDraft();
  if (!draft) {
    toast(tr('The POS server takes long to answer. This is still being sent: do not send it again.'), 'notice');
    return undefined;
  }
  const place = placeOf({ meta, editingOrderId });
  onTheirWay.add(draft.id);
  beginTicket(nextGuest());
  paintCartPanel();
  namedToast(trAbout(place, 'This order takes long and is still being sent. Go on with the next guest: {x}'), 'notice');
  return { draft, place, editingOrderId };
}

/** Its answer has come. */
export function endLeft({ draft }: LeftTicket): void {
  onTheirWay.delete(draft.id);
}

/** Says that a kept ticket is being sent; false when it isn't. */
export function refuseOnItsWay(draftId: string): boolean {
  if (!onTheirWay.has(draftId)) return false;
  toast(tr('This order is still being sent. You hear what became of it.'), 'notice');
  return true;
}
