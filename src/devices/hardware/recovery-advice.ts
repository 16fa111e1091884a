/**
 * Turns whatever a hardware test throws into one record with a code, a message, advice and
 * details. `hardwareFault` puts a code and details on an ordinary error, and
 * `cashierHardwareError` reads them back, or takes those from the service's answer. The code and
 * message then go through an ordered table in which an entry fits by part of the code or by words
 * of the message. The order of that table is part of its meaning, so a new entry has to be placed
 * with care.
 */
interface Advice {
  /** Parts of a failure's code, in capitals. */
  codes: readonly string[];
  /** Or of its message, in small letters. */
  words?: readonly string[];
  advice: string;
}

/** What to do next, for each kind of failure. The first that fits counts. */
const ADVICE: readonly Advice[] = [
  {
    codes: ['PERMISSION'],
    advice:
      'Grant the named Android or browser permission, then repeat this test. If it was permanently denied, open Android app settings.',
  },
  {
    codes: ['BLUETOOTH_DISABLED'],
    advice: 'Turn on Bluetooth, pair the device in Android settings, then scan again.',
  },
  {
    codes: ['BLUETOOTH_DEVICE_NOT_FOUND'],
    advice: 'Pair the Bluetooth peripheral in Android settings, grant Nearby devices access, then scan again.',
  },
  {
    codes: ['USB_DEVICE_NOT_FOUND'],
    advice: 'Reconnect the USB cable, confirm USB host/OTG support, then scan again.',
  },
  {
    codes: ['USB_ENDPOINT'],
    advice:
      'This USB model does not expose a generic writable endpoint. Install a vendor-specific adapter for this model.',
  },
  {
    codes: ['LAN_INTERFACE'],
    advice: 'Connect this POS device to the outlet Wi-Fi or Ethernet network, then refresh status and scan again.',
  },
  {
    codes: ['LAN_PRINTER_REQUIRED'],
    advice:
      'Assign a configured LAN receipt printer to the drawer, or run the test inside the Android APK for USB/Bluetooth hardware.',
  },
  {
    codes: ['DRAWER_NOT_PULSED'],
    advice:
      'Assign a reachable printer with a cash-drawer port, then verify its RJ11/RJ12 cable and supported pulse command.',
  },
  {
    codes: ['DISPLAY_NOT_FOUND'],
    words: ['display'],
    advice: 'Connect and power the second display, enable desktop/extended mode, then detect displays again.',
  },
  {
    codes: ['PRINTER_UNAVAILABLE', 'DEVICE_UNREACHABLE'],
    words: ['timed out', 'refused'],
    advice:
      'Check power, cable or Wi-Fi, confirm the saved address/port, and make sure the tablet and device are on the same outlet network.',
  },
  {
    codes: ['BRIDGE_UNAVAILABLE', 'DIRECT_TEST_UNAVAILABLE'],
    advice:
      'Open this page inside the Android POS APK for direct USB/Bluetooth/display access. Standard browsers keep cloud POS features only.',
  },
  { codes: ['POPUP'], advice: 'Allow pop-ups and Window management for this POS site, then retry.' },
];

/**
 * Also what a call without code and message gets, as empty texts contain none of the parts.
 */
const OTHERWISE = 'Review the technical details below, correct the device or configuration, then repeat the test.';

/**
 * A word in an earlier entry beats a code in a later one. DRAWER_NOT_PULSED with "Request timed
 * out" gets the drawer advice, because that entry stands before the one with "timed out"; with an
 * unknown code the same message leads to the advice on power and network.
 */
export function cashierHardwareRecovery(code = '', message = ''): string {
  const [wanted, text] = [code.toUpperCase(), message.toLowerCase()];
  // Parts are looked for anywhere in the text, so BLUETOOTH_PERMISSION_DENIED already fits
  // PERMISSION. Entries without `words` match by code alone.
  const fits = ({ codes, words = [] }: Advice) =>
    codes.some(part => wanted.includes(part)) || words.some(part => text.includes(part));
  return ADVICE.find(fits)?.advice ?? OTHERWISE;
}

/** A failure as the log and the screens take it. */
export interface HardwareFailure {
  /**
   * The failure's own code, the service's, or the error's name, in that order.
   */
  code: string;
  message: string;
  /**
   * Derived from code and message, with the general advice when no entry fits.
   */
  recovery: string;
  /**
   * Null when neither the error nor the service's answer brought any.
   */
  details: unknown;
}

/**
 * Accepts any thrown value. Null, or a plain string, has none of the fields read here and ends as
 * TEST_FAILED with the general message and advice.
 */
export function cashierHardwareError(error: unknown): HardwareFailure {
  const failure = (error ?? {}) as Partial<Error> & { code?: unknown; details?: unknown; payload?: unknown };
  // A failed request may carry the service's answer in `payload`; its code and details fill in for
  // what the error itself lacks.
  const answered = (failure.payload as { error?: { code?: string; details?: unknown } } | null | undefined)?.error;
  // Browsers number their own errors, and name them.
  const own = typeof failure.code === 'string' && failure.code;
  // A browser's NetworkError has the number 19 as its code, which is passed over, so its name
  // becomes the code. A plain `Error` without a code ends as "Error".
  const code = own || answered?.code || failure.name || 'TEST_FAILED';
  const message = failure.message || 'The hardware test failed.';
  const recovery = cashierHardwareRecovery(code, message);
  return { code, message, recovery, details: failure.details ?? answered?.details ?? null };
}

/** A failure with the code by which its advice is found. */
export function hardwareFault(code: string, message: string, details: unknown = null): Error {
  // The same error object is returned, so its stack stays. The return type hides the added fields,
  // which is why `cashierHardwareError` reads them through a cast.
  return Object.assign(new Error(message), { code, details });
}
