/*
 * Publishes the page's `create` and `summary`, with the shared plan cards, as one typed global
 * object.
 */
import { planCards } from '../../../shared/top-up-plans';
import { create, summary } from './topup-plans-page';

const topupPlanReference = { create, summary, cardIds: planCards };
globalThis.NalvoTopupPlanReference = topupPlanReference;

declare global {
  var NalvoTopupPlanReference: typeof topupPlanReference | undefined;
}
