import { mount } from './admin/zorim-server';

const serverControl = { mount };
globalThis.KuvoServerControl = serverControl;

declare global {
  var KuvoServerControl: typeof serverControl | undefined;
}
