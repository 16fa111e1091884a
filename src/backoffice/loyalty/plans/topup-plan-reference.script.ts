import { planCards } from '../../../shared/top-up-plans';
import { create, summary } from './topup-plan-reference';

const topupPlanReference = { create, summary, cardIds: planCards };
globalThis.NalvoTopupPlanReference = topupPlanReference;

declare global {
  var NalvoTopupPlanReference: typeof topupPlanReference | undefined;
}
