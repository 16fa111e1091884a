/*
 * Offers the mount function of the server control as a global.
 */
import { mount } from './admin/server-control';

const serverControl = { mount };
globalThis.KuvoServerControl = serverControl;

declare global {
  var KuvoServerControl: typeof serverControl | undefined;
}
