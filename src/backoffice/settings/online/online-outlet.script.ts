/*
 * Puts the outlet page's functions on globalThis as one frozen object, for scripts that cannot
 * import them.
 */
import { infoDialogMarkup, markup, mount, translate } from './online-outlet';
import { infoSelection } from './online-outlet-labels';

const onlineOutlet = Object.freeze({ mount, markup, translate, infoDialogMarkup, infoSelection });
globalThis.NalvoOnlineOutlet = onlineOutlet;

declare global {
  var NalvoOnlineOutlet: typeof onlineOutlet | undefined;
}
