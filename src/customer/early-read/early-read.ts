import { withinTime } from '../../shared/time-limit';

const TIMEOUT_MS = 15_000;

/** On its way while the texts of all languages still load, which takes a poor network a second. */
let read: { url: string; reply: Promise<Response> } | undefined;

/** Asks for the menu that the page will most likely show; a guest's own code is left to the page itself. */
export function beginRead(): void {
  const { pathname, searchParams } = new URL(location.href);
  const isLate = !!globalThis.KuvoCustomerSubmit;
  if (isLate || searchParams.has('guest') || searchParams.has('preview')) return;
  try {
    const lang = localStorage.getItem('zavpos_language') ?? 'id';
    const query = new URLSearchParams({ table: searchParams.get('table') ?? '', lang });
    const outlet = pathname.split('/').filter(Boolean).pop();
    const url = `/api/public/store/${outlet}/menu?${query}`;
    const headers = { 'Accept-Language': lang };
    const reply = withinTime(TIMEOUT_MS, signal => fetch(url, { credentials: 'same-origin', headers, signal }));
    // Whoever takes it hears of a failure; nobody may.
    reply.catch(() => {});
    read = { url, reply };
  } catch {
    // Without a storage, the page asks by itself.
  }
}

/** The reply to this very request, once. */
export function takeReply(url: string): Promise<Response> | undefined {
  const taken = read?.url === url ? read.reply : undefined;
  read = undefined;
  return taken;
}
