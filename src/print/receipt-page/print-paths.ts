import type { PrinterTarget, PrintJob } from '../../bridge/bridge-records';
import { toBase64 } from '../../shared/base64';
import { isOff } from '../../shared/flags';
import type { Markup } from '../../shared/page/html';
import { failureSentence } from '../../shared/requests/failure-sentence';
import type { SentTo } from '../../shared/requests/service';
import { withinTime } from '../../shared/requests/time-limit';
import type { ReceiptData } from '../document/receipt-data';
import { escPosRasterBands, TicketTooLong } from '../paper/raster';
import { nativePrinterBridge, resolveNativePrinter } from './printer-target';
import { registerRequest } from './register-request';
import { languageCopies, type ShownDocument } from './shown-document';
import { onePageEach, sheetsOf, ticketsOf } from './tickets';

/** A Bluetooth printer that cuts feeds so much paper by itself. */
const BLUETOOTH_FEED_MM = 16;
/** A printer may be slow, but the kitchen's next tickets wait behind this one. */
const PRINTER_ANSWER_MS = 30_000;

/** A document as the app takes it: a job for each ticket, drawn when its turn comes. */
export type AppJobs = AsyncGenerator<PrintJob>;

/** Nothing when the app doesn't reach the document's printer. */
export function jobsForApp(shown: ShownDocument, now = Date.now()): AppJobs | undefined {
  const device = resolveNativePrinter(shown.data);
  return device && nativeJobs(shown, device, now);
}

async function* nativeJobs({ data, selection }: ShownDocument, device: PrinterTarget, now: number): AppJobs {
  for (const copy of languageCopies(data)) {
    const how = handling(copy, device);
    for (const ticket of ticketsOf(copy, selection, now))
      yield { device, ...contentFor(copy, device, await ticket.raster(how.footerMarginMm)), ...how };
  }
}

/** Draws the first ticket at once, so that it is ready when its time comes. */
export function begunEarly(jobs: AppJobs): AppJobs {
  const first = jobs.next();
  // Whoever prints it will hear of a failure.
  first.catch(() => {});
  return (async function* () {
    const { done, value } = await first;
    if (!done) yield value;
    yield* jobs;
  })();
}

/**
 * Through the Android app, one ticket after another. One too long for a printer fails as `TicketTooLong` only as long
 * as nothing was sent: then another way of printing is still open.
 */
export async function printNative(jobs: AppJobs): Promise<void> {
  const bridge = nativePrinterBridge() ?? globalThis.POSBridge!;
  let sent = 0;
  try {
    for await (const job of jobs) {
      await bridge.printReceipt(job);
      sent += 1;
    }
  } catch (failure) {
    throw sent && failure instanceof TicketTooLong ? new Error(failure.message) : failure;
  }
}

function handling({ document, profile }: ReceiptData, { transport }: PrinterTarget) {
  const { printer, printer_device: device } = profile ?? {};
  const isLabel = document.type === 'label';
  const cut = !isLabel && !isOff(printer?.cut_paper);
  const sounds = !isLabel || globalThis.NalvoLabelPrinter!.settings(device).printer_language === 'escpos';
  return {
    copies: Number(printer?.copies) || 1,
    cut,
    soundAfterPrint: sounds && !!(device?.sound_after_print ?? printer?.sound_after_print),
    footerMarginMm: transport === 'bluetooth' && cut ? BLUETOOTH_FEED_MM : 0,
  };
}

/** The app makes its own commands for some printers; others take them ready made. */
function contentFor(
  { document, profile }: ReceiptData,
  { transport }: PrinterTarget,
  raster: Parameters<typeof escPosRasterBands>[0],
): Partial<PrintJob> {
  if (document.type === 'label')
    return { dataBase64: toBase64(globalThis.NalvoLabelPrinter!.encode(raster, profile?.printer_device)) };
  if (transport === 'usb' || transport === 'bluetooth') return { dataBase64: toBase64(escPosRasterBands(raster)) };
  const { width, height, bytes } = raster;
  return { width, height, rasterBase64: toBase64(bytes) };
}

/** Through the service, which reaches the outlet's LAN printers. */
export async function printThroughService(shown: ShownDocument, routeId: string): Promise<void> {
  const now = Date.now();
  for (const [copy_index, copy] of languageCopies(shown.data).entries()) {
    const { document, order, store, profile } = copy;
    const { request_id, claim_token, kitchen_revision_line_ids } = document;
    const address =
      request_id && claim_token
        ? `/api/qr-approvals/${request_id}/cashier-print-lan`
        : `/api/orders/${order.id}/receipt/print-lan`;
    for (const ticket of ticketsOf(copy, shown.selection, now)) {
      const { width, height, bytes } = await ticket.raster();
      const body: SentTo<'POST /api/orders/{id}/receipt/print-lan'> = {
        width,
        height,
        raster_base64: toBase64(bytes),
        footer_margin_mm: 0,
        store_id: store?.id,
        copy_index,
        claim_token,
        document_type: document.cancellation ? 'kitchen-cancellation' : document.type,
        route_id: routeId || profile?.printer_route?.id || null,
        kitchen_revision_line_ids,
      };
      await withinTime(PRINTER_ANSWER_MS, signal => registerRequest(address, { body, signal })).catch(failure => {
        throw new Error(failureSentence(failure));
      });
    }
  }
}

/** Through the system's print dialog; returns when it has closed. `show` draws the pages. */
export async function printWithDialog(
  { data, selection }: ShownDocument,
  show: (pages: Markup) => Element,
): Promise<void> {
  const now = Date.now();
  const sheets: Markup[] = [];
  for (const copy of languageCopies(data)) sheets.push(...(await sheetsOf(copy, selection, now)));
  const stage = show(onePageEach(sheets));
  const pictures = [...stage.querySelectorAll('img')].map(picture => picture.decode().catch(() => {}));
  await Promise.all([document.fonts.ready, ...pictures]);
  await new Promise<void>(done => {
    addEventListener('afterprint', () => done(), { once: true });
    print();
  });
}
