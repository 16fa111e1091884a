/*
 * Publishes the screen profile as a global, applies it once and then keeps following the window.
 */
import { detect } from './screen-profile';
import { current, refresh, watchScreen } from './screen-updates';

const screenProfile = {
  detect,
  refresh,
  get current() {
    return current();
  },
};
globalThis.nalvoScreenProfile = screenProfile;
refresh();
watchScreen();

declare global {
  var nalvoScreenProfile: typeof screenProfile | undefined;
}
