import { type JsonRequest, requestJson } from '../../shared/requests/module-request';

declare global {
  /** Published by a register: the headers that prove to the service that a cashier is near. Fails while nobody is. */
  var KuvoCashierProof: ((method: string, url: string) => Promise<Record<string, string>>) | undefined;
}

/** A request for the register that shows this page: where it needs a cashier nearby, the service asks for the proof. */
export async function registerRequest<Reply>(url: string, request: JsonRequest = {}): Promise<Reply> {
  const headers = await cashierProof()?.(request.body ? 'POST' : 'GET', url);
  return requestJson<Reply>(url, { ...request, ...(headers && { headers }) });
}

function cashierProof(): typeof globalThis.KuvoCashierProof {
  const register = (window.parent === window ? window.opener : window.parent) as typeof globalThis | null;
  try {
    return register?.KuvoCashierProof;
  } catch {
    // Another site shows this page.
    return undefined;
  }
}
