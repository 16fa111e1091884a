import type { PrintJob } from '../../print';
import { keeper, keepRows, keptRows } from '../../shell/kept-rows';
import { print } from '../../subsystems';

const KEY = 'kuvo.prints-waiting';
/** What is older has been asked for again, or nobody misses it. */
const STILL_WANTED_MS = 3_600_000;

/** When the page goes away: what it hasn't begun to print, the next one prints. */
export function keepWaitingPrints(): void {
  const waiting = globalThis.NalvoPrint?.handOver?.() ?? [];
  if (waiting.length) keepRows(KEY, [...keptRows<PrintJob>(KEY), ...waiting]);
}

/** Prints what this person's last page had waiting. */
export function printLeftBehind(): void {
  const left = keptRows<PrintJob>(KEY);
  const isOwn = ({ userId, storeId }: PrintJob) => `${userId}.${storeId}` === keeper();
  const own = left.filter(isOwn);
  if (!own.length) return;
  keepRows(
    KEY,
    left.filter(job => !isOwn(job)),
  );
  for (const { orderId, type, lineIds, routeId, registerKitchen, printerName, orderNumber, time } of own)
    if (Date.now() - time < STILL_WANTED_MS)
      print.openReceipt(orderId, type, true, null, lineIds, { routeId, registerKitchen, printerName, orderNumber });
}
