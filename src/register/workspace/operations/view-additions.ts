import type { PosData, RegisterShift } from '../../../shared/records';
import { mountInbox } from './register-inbox';
import { offerReversal } from './shift-reversal';
import { showTableDetails } from './table-details';
import { mountTimerButton } from './timed-items';

/** A view that has just been painted. */
export interface PaintedView {
  view: string;
  data: PosData | null;
  /** The shift view's records. */
  shifts?: RegisterShift[];
  signal?: AbortSignal | null;
}

/** What each view gets after it has been painted. The floor has two names. */
export const VIEW_ADDITIONS: Readonly<Record<string, (painted: PaintedView) => unknown>> = {
  sale: showTableDetails,
  tables: showTableDetails,
  messages: mountInbox,
  shift: offerReversal,
};

/** What is added wherever there is a place for it. */
export const ADDITIONS_TO_ALL: readonly ((painted: PaintedView) => unknown)[] = [mountTimerButton];
