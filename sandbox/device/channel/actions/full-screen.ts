import { deviceRecord } from '../../device-record';

const enabled = deviceRecord('full-screen', false);

const status = async () => ({ enabled: await enabled.read(), mode: 'immersive', persistent: true });

/** The tablet shows only the register anyway; it remembers what was asked. */
export const fullScreen = {
  getFullscreenStatus: status,
  async setFullscreen(wanted: { enabled: boolean }) {
    await enabled.change(() => wanted.enabled);
    return status();
  },
};
