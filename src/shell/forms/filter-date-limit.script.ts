/*
 * Puts the range functions and install into one global, then starts guarding this document.
 */
import * as limit from '../../shared/time/date-range-limit';
import { install } from './date-range-guard';

const filterDateLimit = { ...limit, install };
globalThis.NalvoFilterDateLimit = filterDateLimit;
install(document);

declare global {
  var NalvoFilterDateLimit: typeof filterDateLimit | undefined;
}
