/*
 * Puts the list of ready-made labels on `globalThis` for other scripts.
 */
import { labelPresets } from './item-label-presets';

globalThis.NalvoItemLabelPresets = labelPresets;

declare global {
  var NalvoItemLabelPresets: typeof labelPresets | undefined;
}
