/*
 * Publishes the range functions together with install as one global, and guards this document at
 * once.
 */
import { install } from './date-range-guard';
import * as limit from './date-range-limit';

const filterDateLimit = { ...limit, install };
globalThis.NalvoFilterDateLimit = filterDateLimit;
install(document);

declare global {
  var NalvoFilterDateLimit: typeof filterDateLimit | undefined;
}
