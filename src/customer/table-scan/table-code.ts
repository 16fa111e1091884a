/**
 * Turns the text of a scanned or pasted link into a table code, or throws an error whose message
 * is meant for the guest. The address is parsed and its scheme checked first, then the store in
 * its path, and last the query, so a link to another store is reported as such even when it names
 * no table.
 */
const LONGEST_TEXT = 2048;
const LONGEST_CODE = 120;

const NO_CODE = 'Scan a valid table QR code.';
const NO_TABLE = 'This is not a table QR code.';
const OTHER_STORE = 'This table QR belongs to another store.';

/** The table that a scanned or pasted link of this outlet names. Whether there is such a table, the service knows. */
export function tableCodeFromQr(text: string, storePublicId: string, base: string): string {
  const link = addressIn(text.trim(), base);
  const segment = /(?:^|\/)menu\/([^/]+)\/?$/.exec(link.pathname)?.[1];
  if (!segment) throw new Error(NO_TABLE);
  if (decoded(segment) !== storePublicId) throw new Error(OTHER_STORE);
  const { searchParams } = link;
  // A second `table` lands in `others`, so `?table=A3&table=A4` is refused instead of being
  // settled by the first.
  const [code = '', ...others] = searchParams.getAll('table');
  const isOther = searchParams.has('guest') || searchParams.has('add_to_order');
  if (others.length || isOther || !code.trim() || code.length > LONGEST_CODE) throw new Error(NO_TABLE);
  return code;
}

function addressIn(text: string, base: string): URL {
  if (!text || text.length > LONGEST_TEXT) throw new Error(NO_CODE);
  let link: URL;
  try {
    link = new URL(text, base);
  } catch {
    throw new Error(NO_CODE);
  }
  if (!/^https?:$/.test(link.protocol) || link.username || link.password) throw new Error(NO_CODE);
  return link;
}

/**
 * A broken escape such as `%E0` gives null, which equals no store id, so it ends as another
 * store's link and not as a `URIError`.
 */
function decoded(segment: string): string | null {
  try {
    return decodeURIComponent(segment);
  } catch {
    return null;
  }
}
