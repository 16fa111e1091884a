import { deviceRecord } from '../../device-record';
import { sendEvent } from '../connected-pages';

const fullscreen = deviceRecord('fullscreen', true);
export const systemKeyboard = deviceRecord('system-keyboard', true);

async function status() {
  const enabled = await fullscreen.read();
  return { enabled, mode: enabled ? 'immersive' : 'windowed', persistent: true };
}

/** The tablet's screen and its keyboard, which is the computer's own and so takes no room. */
export const screen = {
  getFullscreenStatus: status,
  async setFullscreen({ enabled }: { enabled: boolean }) {
    await fullscreen.change(() => enabled);
    sendEvent('fullscreen-changed', { enabled });
    return status();
  },
  hideSystemKeyboard: () => ({}),
  setKeyboardMode: () => ({ canFallback: true }),
  claimKeyboardFallback: async () => ({ claimed: !(await systemKeyboard.read()) }),
};
