/*
 * Publishes the top-up dialog's `open` and an id maker as one global.
 */
import { newUuid } from '../../../shared/uuid';
import { open } from './topup-entry';

const memberTopup = { open, requestUuid: newUuid };
globalThis.NalvoMemberTopup = memberTopup;

declare global {
  var NalvoMemberTopup: typeof memberTopup | undefined;
}
