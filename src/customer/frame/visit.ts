/** What the page was opened with. A verified table code changes the table later on. */
interface Visit {
  /** Names the outlet. */
  storePublicId: string;
  tableCode: string | null;
  /** A guest's own code, which stands in for a table. */
  guestQrToken: string | null;
  /** The order that the guest wants to add to; the first list of orders takes it up. */
  requestedAppendId: string | null;
  /** The office shows the page while its look is being changed. */
  previewMode: boolean;
  /** The code of the coupon that the guest came for. */
  coupon: string | null;
}

export const visit: Visit = {
  storePublicId: '',
  tableCode: null,
  guestQrToken: null,
  requestedAppendId: null,
  previewMode: false,
  coupon: null,
};

const KEPT_GUEST_CODE = 'nalvo.temporary-guest-qr.';

/** Takes up the address. A guest's code doesn't stay in it: addresses are passed on. */
export function readVisit(): void {
  const { pathname, searchParams } = new URL(location.href);
  visit.storePublicId = decoded(pathname.split('/').filter(Boolean).pop() ?? '');
  visit.tableCode = searchParams.get('table');
  visit.requestedAppendId = searchParams.get('add_to_order');
  visit.previewMode = searchParams.get('preview') === '1';
  visit.coupon = searchParams.get('coupon');
  visit.guestQrToken = settleGuestCode(searchParams.get('guest'));
  document.documentElement.classList.toggle('embedded-customer-preview', searchParams.get('embedded') === '1');
  if (searchParams.has('guest')) {
    searchParams.delete('guest');
    const query = `${searchParams}` ? `?${searchParams}` : '';
    history.replaceState(null, '', `${pathname}${query}${location.hash}`);
  }
}

/** The guest sits at another table now, also once the page is loaded again. A guest's own code has had its time. */
export function sitDownAt(table: string): void {
  const address = new URL(location.href);
  address.searchParams.set('table', table);
  for (const other of ['guest', 'add_to_order']) address.searchParams.delete(other);
  history.replaceState(history.state, '', address);
  visit.tableCode = table;
  forgetGuestCode();
}

function forgetGuestCode(): void {
  visit.guestQrToken = null;
  try {
    sessionStorage.removeItem(KEPT_GUEST_CODE + visit.storePublicId);
  } catch {
    // Then nothing was kept either.
  }
}

/** The code holds for this tab, until a table takes its place. */
function settleGuestCode(given: string | null): string | null {
  const key = KEPT_GUEST_CODE + visit.storePublicId;
  try {
    if (visit.tableCode) sessionStorage.removeItem(key);
    else if (given) sessionStorage.setItem(key, given);
    else return sessionStorage.getItem(key);
  } catch {
    // It then lasts until the page is left.
  }
  return visit.tableCode ? null : given;
}

function decoded(segment: string): string {
  try {
    return decodeURIComponent(segment);
  } catch {
    return segment;
  }
}

/** An address of the outlet's public requests. */
export function storePath(rest: string): string {
  return `/api/public/store/${encodeURIComponent(visit.storePublicId)}${rest}`;
}
