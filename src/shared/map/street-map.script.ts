import { openMap } from './map-view';

const streetMap = Object.freeze({ open: openMap });
globalThis.KuvoStreetMap = streetMap;

declare global {
  /** Loads when somebody first needs a map: it is larger than a whole screen. */
  var KuvoStreetMap: typeof streetMap | undefined;
}
