import { $ } from '../../consoles/shell/markup';
import { api } from '../../consoles/shell/request';
import { toastFailure } from '../../consoles/shell/toast';
import { RequestError } from '../../shared/requests/module-request';
import { isRefusal } from '../../shared/requests/refusal';

const BASE = '/api/zorim/migrations';

/** Answered while the service goes on working; the request would take minutes otherwise. */
export const IN_BACKGROUND = { Prefer: 'respond-async' };

/** A run's own address; its requests stand below it. */
export function runPath(publicId: string): string {
  return `runs/${encodeURIComponent(publicId)}`;
}

export function read<Data>(path: string, signal?: AbortSignal): Promise<Data> {
  return api<Data>(`${BASE}/${path}`, signal && { signal });
}

export function send<Data>(path: string, body: object = {}, headers?: Record<string, string>): Promise<Data> {
  return api<Data>(`${BASE}/${path}`, { method: 'POST', body: JSON.stringify(body), ...(headers && { headers }) });
}

/** Only a request that got no answer may have begun something; what the page throws itself has been read. */
export function isUnanswered(error: unknown): boolean {
  return (error instanceof RequestError || error instanceof TypeError) && !isRefusal(error);
}

/** The button tells that it works, and can't be pressed twice. */
export async function whileBusy(button: string, label: string, work: () => Promise<void>): Promise<void> {
  const pressed = $<HTMLButtonElement>(`#${button}`)!;
  const { textContent: rest } = pressed;
  pressed.disabled = true;
  pressed.textContent = label;
  try {
    await work();
  } catch (error) {
    toastFailure(error);
  } finally {
    pressed.disabled = false;
    pressed.textContent = rest;
  }
}
