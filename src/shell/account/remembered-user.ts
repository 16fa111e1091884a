const USER = 'nalvo.pos.authenticated-user.v1';
const SIGNED_OUT = 'nalvo.pos.signed-out.v1';

// The device reopens a saved session, or works offline, only for the user who is remembered here.

export function rememberUser(id: number): void {
  attempt(() => localStorage.setItem(USER, String(id)));
  attempt(() => localStorage.removeItem(SIGNED_OUT));
}

/** Whose session was read last; null after a sign-out. */
export function rememberedUser(): string | null {
  return attempt(() => localStorage.getItem(USER)) ?? null;
}

/** Whether another tab has just remembered somebody else. */
export function isOtherUser({ key, newValue }: StorageEvent, id: number): boolean {
  return key === USER && !!newValue && newValue !== String(id);
}

/** The next person gets to the address that they open, never to the one where somebody else has stopped. */
export function leaveAddress(): void {
  history.replaceState(history.state, '', location.pathname + location.search);
}

/** False when it could not be stored: the device must hear of the sign-out in another way. */
export function rememberSignOut(): boolean {
  const stored = attempt(() => {
    localStorage.setItem(SIGNED_OUT, '1');
    return true;
  });
  attempt(() => localStorage.removeItem(USER));
  return stored === true;
}

export function signedOutOnPurpose(): boolean {
  return attempt(() => localStorage.getItem(SIGNED_OUT)) === '1';
}

/** Storage can be full or forbidden; then nothing is remembered. */
function attempt<Result>(work: () => Result): Result | undefined {
  try {
    return work();
  } catch {
    return undefined;
  }
}
