/*
 * Turns raw picture addresses, from a list or from the catalog's records, into absolute URLs of
 * the page's own origin. The catalog path only gathers fields; one filter then resolves, checks,
 * sorts and caps them for both. The result depends on the set of addresses, not on their order, so
 * a caller can join it into a key.
 */
import type { PosData } from '../../../shared/records';
import { currentStore } from '../../../shell/current-outlet';

const KEPT = 2000;
/**
 * An id can't start with 0, so /media/012 fails. A query doesn't matter, as the pathname leaves it
 * out.
 */
const PICTURE_PATH = /^\/(media|brand-media|public-library-media|api\/public\/outlet-photos)\/[1-9]\d*$/;

/** The pictures among these addresses that the app can keep: those of the service itself. */
export function cacheablePosImageUrls(values: readonly (string | null | undefined)[]): string[] {
  const urls = new Set<string>();
  for (const value of values) {
    const url = value ? parsed(value) : undefined;
    if (url && url.origin === location.origin && PICTURE_PATH.test(url.pathname)) urls.add(url.href);
  }
  // Sorted before the cut, so the same set keeps the same 2000.
  return [...urls].sort().slice(0, KEPT);
}

function parsed(address: string): URL | undefined {
  try {
    return new URL(address, location.origin);
  } catch {
    return undefined;
  }
}

interface Pictured {
  image_url?: string;
  logo_url?: string;
  cover_url?: string;
  photo_url?: string;
}

/** The pictures of the outlet and of everything that it sells. */
export function posCatalogImageUrls(data: PosData): string[] {
  const { items, variants, toppings, combos, categories } = data;
  const outlet: Pictured = currentStore() ?? {};
  const addresses = new Set([outlet.logo_url, outlet.cover_url, outlet.photo_url]);
  for (const rows of [items, variants, toppings, combos, categories] as Pictured[][])
    for (const row of rows) addresses.add(row.image_url).add(row.logo_url).add(row.cover_url).add(row.photo_url);
  return cacheablePosImageUrls([...addresses]);
}
