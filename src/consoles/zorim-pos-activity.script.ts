import { mount } from './admin/zorim-pos-activity';

const posActivity = { mount };
globalThis.KuvoPosActivity = posActivity;

declare global {
  var KuvoPosActivity: typeof posActivity | undefined;
}
