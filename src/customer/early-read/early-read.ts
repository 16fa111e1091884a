import { withinTime } from '../../shared/requests/time-limit';

const TIMEOUT_MS = 15_000;

/** On their way while the texts of all languages still load, which takes a poor network a second. */
const reads = new Map<string, Promise<Response>>();

/** Asks for what the page will most likely show first; a guest's own code is left to the page itself. */
export function beginRead(): void {
  const { pathname, searchParams } = new URL(location.href);
  const isLate = !!globalThis.KuvoCustomerSubmit;
  if (isLate || searchParams.has('guest') || searchParams.has('preview')) return;
  try {
    const lang = localStorage.getItem('zavpos_language') ?? 'id';
    const table = searchParams.get('table') ?? '';
    const outlet = `/api/public/store/${pathname.split('/').filter(Boolean).pop()}`;
    read(`${outlet}/menu?${new URLSearchParams({ table, lang })}`, lang);
    read(`${outlet}/my-orders${table && `?${new URLSearchParams({ table })}`}`, lang, 'no-store');
    // What nobody took by then is too old.
    setTimeout(() => reads.clear(), TIMEOUT_MS);
  } catch {
    // Without a storage, the page asks by itself.
  }
}

function read(url: string, lang: string, cache: RequestCache = 'default'): void {
  const options: RequestInit = { credentials: 'same-origin', headers: { 'Accept-Language': lang }, cache };
  const reply = withinTime(TIMEOUT_MS, signal => fetch(url, { ...options, signal }));
  // Whoever takes it hears of a failure; nobody may.
  reply.catch(() => {});
  reads.set(url, reply);
}

/** The reply to this very request, once. */
export function takeReply(url: string): Promise<Response> | undefined {
  const taken = reads.get(url);
  reads.delete(url);
  return taken;
}
