/** Does what the service asked this register to do. */
export async function checkRequestedRegisterSync(): Promise<void> {}

/** Lets the outlet's registers find each other. */
export async function configurePosPeerNetwork(
  _options: { requestPermission?: boolean; discover?: boolean } = {},
): Promise<unknown> {
  return null;
}

export function paintZazaVevoStatus(): void {}

/** What a register that depends on a main register sends along; fails while none vouches for it. */
export async function prepareZazaVevoRequest(_method: string, _url: string): Promise<string | undefined> {
  return undefined;
}

export async function refreshZazaVevoPresence(
  _options: { force?: boolean; visible?: boolean; reuseVerifiedConnection?: boolean } = {},
): Promise<unknown> {
  return undefined;
}
