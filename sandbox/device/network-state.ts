import { tell } from './device-record';

/** The server cuts the service off while this cookie says "off"; pages read it as the state of their network. */
export const NETWORK_COOKIE = 'sandbox-network';

export function networkOn(): boolean {
  return !document.cookie.includes(`${NETWORK_COOKIE}=off`);
}

export async function switchNetwork(on: boolean): Promise<void> {
  // biome-ignore lint/suspicious/noDocumentCookie: the very next request must find the switch thrown.
  document.cookie = `${NETWORK_COOKIE}=${on ? 'on' : 'off'}; path=/; samesite=lax`;
  await fetch('/device/network', { method: 'POST', body: JSON.stringify({ on }) });
  tell('network');
}

/** Names the letter for which a main register asks the service. */
export const ASKED_FOR = 'X-Device-Letter';
