import * as screenManager from './pos-screen-manager';

declare global {
  /* Finds the screens of this device and shows the customers' pages on them. */
  var NalvoScreenManager: typeof screenManager | undefined;
}

globalThis.NalvoScreenManager = screenManager;
