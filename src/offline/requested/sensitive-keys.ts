const SENSITIVE =
  /password|passcode|credential|secret|cookie|authorization|csrf|pin(code|hash)?$|token$|^(session|otp(code)?|privatekey|localadminproof)$/i;

/** Whether a field of this name could hold a credential; such work never leaves the device as a copy. */
export function offlineCaptureSensitiveKey(key: string): boolean {
  return SENSITIVE.test(key.replace(/[^a-z\d]/gi, ''));
}

/** The same at any depth. */
export function holdsCredential(value: unknown): boolean {
  if (typeof value !== 'object' || value === null) return false;
  return Object.entries(value).some(
    ([key, inner]) => (!Array.isArray(value) && offlineCaptureSensitiveKey(key)) || holdsCredential(inner),
  );
}
