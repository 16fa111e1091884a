/*
 * Puts the screen and paper writers on the global object, for code that reads them there.
 */
import { printLines } from './handover-lines';
import { render } from './handover-view';

const handoverView = { render, printLines };
globalThis.NalvoHandoverView = handoverView;

declare global {
  var NalvoHandoverView: typeof handoverView | undefined;
}
