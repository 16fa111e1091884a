import { mount } from './admin/zorim-pos-sessions';

const posSessions = { mount };
globalThis.KuvoPosSessions = posSessions;

declare global {
  var KuvoPosSessions: typeof posSessions | undefined;
}
