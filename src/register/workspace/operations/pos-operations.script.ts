/*
 * Publishes the operations on globalThis, so that the main page can call them without an import,
 * and starts followPage at once; presses and refreshes do nothing until `init` has run.
 */
import { connectMainPage } from './operations-context';
import { followPage, mount } from './pos-operations';
import { closeShift } from './shift-close';
import { printShift, printSlip } from './shift-report-print';
import { printerSettings } from './sticker-setup';
import { timers } from './timed-items';
import { walletControls } from './wallet-controls';

const posOperations = {
  init: connectMainPage,
  mount,
  printerSettings,
  walletControls,
  timers,
  closeShift,
  printShift,
  printSlip,
};
globalThis.NalvoPosOperations = posOperations;
followPage();

declare global {
  var NalvoPosOperations: typeof posOperations | undefined;
}
