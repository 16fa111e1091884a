/*
 * Offers the mount function of the rebranding view as a global.
 */
import { mount } from './rebranding/rebranding';

const rebranding = { mount };
globalThis.KuvoRebranding = rebranding;

declare global {
  var KuvoRebranding: typeof rebranding | undefined;
}
