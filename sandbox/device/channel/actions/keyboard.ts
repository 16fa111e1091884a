import { deviceRecord } from '../../device-record';

export const keyboardMissing = deviceRecord('keyboard-missing', false);

/** The computer's own keyboard stands in for Android's: it needs no room and is always up, unless it is missing. */
export const keyboard = {
  setKeyboardMode: () => ({ canFallback: true }),
  claimKeyboardFallback: async () => ({ claimed: await keyboardMissing.read() }),
  hideSystemKeyboard: () => ({}),
};
