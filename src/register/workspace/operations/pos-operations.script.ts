import { connectMainPage } from './operations-context';
import { closeShift, printerSettings, printShift, timers, walletControls } from './pending';
import { followPage, mount } from './pos-operations';

const posOperations = {
  init: connectMainPage,
  mount,
  printerSettings,
  walletControls,
  timers,
  closeShift,
  printShift,
};
globalThis.NalvoPosOperations = posOperations;
followPage();

declare global {
  var NalvoPosOperations: typeof posOperations | undefined;
}
