import { androidPosHost } from './android-host';
import { state } from './state';

/** Whether this page may open the register at all. */
export function posEntryAllowed(): boolean {
  return androidPosHost() || !!state.boot?.pos_entry;
}
