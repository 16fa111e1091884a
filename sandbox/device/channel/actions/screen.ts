import { deviceRecord } from '../../device-record';
import { sendEvent } from '../connected-pages';

const fullscreen = deviceRecord('fullscreen', true);

async function status() {
  const enabled = await fullscreen.read();
  return { enabled, mode: enabled ? 'immersive' : 'windowed', persistent: true };
}

/** The tablet's screen and its keyboard: the simulated tablet has none, so that the page may always put up its own. */
export const screen = {
  getFullscreenStatus: status,
  async setFullscreen({ enabled }: { enabled: boolean }) {
    await fullscreen.change(() => enabled);
    sendEvent('fullscreen-changed', { enabled });
    return status();
  },
  hideSystemKeyboard: () => ({}),
  setKeyboardMode: () => ({ canFallback: true }),
  claimKeyboardFallback: () => ({ claimed: true }),
};
