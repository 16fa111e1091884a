/*
 * Puts the poster's drawing and schedule functions on the global object, where the dialogs look
 * them up.
 */
import { posterSchedule, posterSvg } from './promotion-poster';

const promotionPoster = Object.freeze({ svg: posterSvg, schedule: posterSchedule });
globalThis.NalvoPromotionPoster = promotionPoster;

declare global {
  /* Draws the posters of offers. */
  var NalvoPromotionPoster: typeof promotionPoster | undefined;
}
