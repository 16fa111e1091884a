import { state } from '../state';

/*
 * The app keeps the PIN of one employee at one outlet, and can't be asked whose. A register that is locked without it
 * opens only once the service is back.
 */

const KEY = 'nalvo.pos.device-pin.v1';

function owner(): string {
  return `${state.boot?.user.id}:${state.storeId}`;
}

/** The app has just learned or checked the PIN of whoever works here. */
export function noteDevicePin(): void {
  try {
    localStorage.setItem(KEY, owner());
  } catch {
    // The register then only locks with a network.
  }
}

export function deviceKnowsPin(): boolean {
  try {
    return localStorage.getItem(KEY) === owner();
  } catch {
    return false;
  }
}
