const SENSITIVE =
  /password|passcode|credential|secret|cookie|authorization|csrf|pin(code|hash)?$|token$|^(session|otp(code)?|privatekey|localadminproof)$/i;

/** Whether a field of this name could hold a credential; such work never leaves the device as a copy. */
export function offlineCaptureSensitiveKey(key: string): boolean {
  return SENSITIVE.test(key.replace(/[^a-z\d]/gi, ''));
}
