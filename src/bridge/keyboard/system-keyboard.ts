/** Android tends to bring its keyboard up once more just after it was hidden. */
const HIDE_AGAIN_MS = 140;

let suppressed = false;
/** Replies and timers of an earlier wish count no more. */
let generation = 0;
let hideAgain: ReturnType<typeof setTimeout> | undefined;

function newWish(isSuppressed: boolean): number {
  suppressed = isSuppressed;
  clearTimeout(hideAgain);
  return ++generation;
}

export function systemKeyboardSuppressed(): boolean {
  return suppressed;
}

/** The app has already given the field to the page. */
export function noteSystemKeyboardSuppressed(): void {
  newWish(true);
}

/** Asks the app to keep its keyboard away. */
export async function suppressSystemKeyboard(): Promise<void> {
  const wish = newWish(true);
  try {
    await globalThis.POSBridge!.setKeyboardMode('html');
  } catch {
    const hide = () => {
      if (wish === generation) globalThis.POSBridge?.hideSystemKeyboard().catch(() => undefined);
    };
    hide();
    if (wish === generation) hideAgain = setTimeout(hide, HIDE_AGAIN_MS);
  }
}

export function releaseSystemKeyboard(show = false): void {
  const wasSuppressed = suppressed;
  newWish(false);
  if (wasSuppressed) globalThis.POSBridge?.setKeyboardMode('android', show).catch(() => undefined);
}
