import { type AndroidAttempt, cancelAttempt, pendingAttempt, startAttempt } from './android-attempt';
import { initializeKeyboard } from './initialize-keyboard';
import { reveal, useAndroidKeyboard } from './keyboard-opening';
import { openBuiltInForField } from './open-built-in';
import { noteSystemKeyboardSuppressed, systemKeyboardSuppressed } from './system-keyboard';
import type { TextField } from './text-fields';
import { fullViewport, isStillFull } from './visible-viewport';

/** So long may Android's keyboard take to appear. */
const ANDROID_KEYBOARD_WAIT_MS = 850;

/** Lets Android show its keyboard for a field that was tapped; when it doesn't, the built-in one opens. */
export async function tryAndroidKeyboard(field: TextField, isWanted: (field: TextField) => boolean): Promise<void> {
  const attempt = startAttempt(field);
  const atTap = fullViewport();
  const isLive = () => pendingAttempt() === attempt && isWanted(field);
  if (await appTellsOfFailure(attempt.id)) {
    if (!isLive()) return;
    await patience(attempt);
    if (isLive()) await claimField(attempt, isLive);
  } else if (isLive() && !field.closest('.auth-form')) {
    await patience(attempt);
    if (isLive() && isStillFull(atTap)) openBuiltInForField(field);
  }
}

/** Asks for Android's keyboard. Some apps know afterwards whether it came; for the others, the page measures. */
async function appTellsOfFailure(id: string): Promise<boolean> {
  try {
    const { canFallback } = await globalThis.POSBridge!.setKeyboardMode('android', true, id);
    return canFallback === true;
  } catch {
    return false;
  }
}

/** A cancelled attempt waits for ever. */
function patience(attempt: AndroidAttempt): Promise<void> {
  return new Promise(resolve => {
    attempt.timer = setTimeout(resolve, ANDROID_KEYBOARD_WAIT_MS);
  });
}

async function claimField({ field, id }: AndroidAttempt, isLive: () => boolean): Promise<void> {
  const bridge = globalThis.POSBridge!;
  const { claimed } = await bridge.claimKeyboardFallback(id).catch(() => ({ claimed: false }));
  if (!claimed) return;
  if (!isLive()) {
    // The person has moved on, and the app must not keep its keyboard back for nothing.
    if (!systemKeyboardSuppressed() && !pendingAttempt()) bridge.setKeyboardMode('android').catch(() => undefined);
    return;
  }
  cancelAttempt();
  noteSystemKeyboardSuppressed();
  try {
    initializeKeyboard();
    reveal(field, true);
  } catch {
    useAndroidKeyboard(field);
  }
}
