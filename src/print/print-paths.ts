/*
 * Prints a shown document through the Android app, through the service or in the system's dialog.
 * All three go through the language copies and then the tickets or sheets of each, with one `now`
 * for the whole print. App and service get each ticket before the next is drawn, so a failure
 * midway leaves the earlier ones sent; the dialog opens only when all sheets are ready. `printLan`
 * hands over to `printNative` when the data resolves to a native printer.
 */
import type { PrinterTarget, PrintJob } from '../bridge/bridge-records';
import { toBase64 } from '../shared/base64';
import { isOff } from '../shared/flags';
import type { Markup } from '../shared/html';
import { nativePrinterBridge, resolveNativePrinter } from './printer-target';
import { escPosRasterBands, TicketTooLong } from './raster';
import type { ReceiptData } from './receipt-data';
import { receiptRequest } from './receipt-requests';
import { languageCopies, type ShownDocument } from './shown-document';
import { onePageEach, sheetsOf, ticketsOf } from './tickets';

/** A Bluetooth printer that cuts feeds so much paper by itself. */
const BLUETOOTH_FEED_MM = 16;

/**
 * Through the Android app, one ticket after another. A ticket too long for a printer fails as `TicketTooLong` only as
 * long as nothing was sent: then another way of printing is still open.
 */
export async function printNative({ data, selection }: ShownDocument, device: PrinterTarget): Promise<void> {
  const bridge = nativePrinterBridge() ?? globalThis.POSBridge!;
  const now = Date.now();
  let sent = 0;
  for (const copy of languageCopies(data)) {
    const how = handling(copy, device);
    for (const ticket of ticketsOf(copy, selection, now)) {
      const raster = await ticket.raster(how.footerMarginMm).catch((failure: Error) => {
        // `sent` counts across the language copies. If the second copy is too long, the first has
        // already gone out, and starting again another way would print it twice. A plain error
        // with the same message keeps the caller from trying.
        throw failure instanceof TicketTooLong && sent ? new Error(failure.message) : failure;
      });
      await bridge.printReceipt({ device, ...contentFor(copy, device, raster), ...how });
      sent += 1;
    }
  }
}

function handling({ document, profile }: ReceiptData, { transport }: PrinterTarget) {
  const { printer, printer_device: device } = profile ?? {};
  const isLabel = document.type === 'label';
  const cut = !isLabel && !isOff(printer?.cut_paper);
  const sounds = !isLabel || globalThis.NalvoLabelPrinter!.settings(device).printer_language === 'escpos';
  // Copies that are missing, 0 or unreadable become 1. For the sound, `??` lets a false on the
  // device win over a true on the printer.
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
  // Labels come first because they need the label printer's own commands whatever the transport.
  if (document.type === 'label')
    return { dataBase64: toBase64(globalThis.NalvoLabelPrinter!.encode(raster, profile?.printer_device)) };
  if (transport === 'usb' || transport === 'bluetooth') return { dataBase64: toBase64(escPosRasterBands(raster)) };
  // Bare dots don't tell where a row ends, so width and height go along.
  const { width, height, bytes } = raster;
  return { width, height, rasterBase64: toBase64(bytes) };
}

/** Through the service, which reaches the outlet's LAN printers. Answers who printed. */
export async function printLan(shown: ShownDocument, routeId: string): Promise<'app' | 'service'> {
  const device = resolveNativePrinter(shown.data);
  if (device) {
    await printNative(shown, device);
    return 'app';
  }
  const now = Date.now();
  for (const [copy_index, copy] of languageCopies(shown.data).entries()) {
    const { document, order, store, profile } = copy;
    const { request_id, claim_token, kitchen_revision_line_ids } = document;
    // The approval address needs both the request and its token; with only one of them the print
    // goes by the order.
    const address =
      request_id && claim_token
        ? `/api/qr-approvals/${request_id}/cashier-print-lan`
        : `/api/orders/${order.id}/receipt/print-lan`;
    for (const ticket of ticketsOf(copy, shown.selection, now)) {
      const { width, height, bytes } = await ticket.raster();
      // An empty `routeId` falls back to the profile's route, then to null. `copy_index` numbers
      // the language copies, so tickets of one copy share it.
      await receiptRequest(address, {
        ...{ width, height, raster_base64: toBase64(bytes), footer_margin_mm: 0 },
        ...{ store_id: store?.id, copy_index, claim_token },
        document_type: document.cancellation ? 'kitchen-cancellation' : document.type,
        route_id: routeId || profile?.printer_route?.id || null,
        kitchen_revision_line_ids,
      });
    }
  }
  return 'service';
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
  // Printing before the pictures are decoded could leave them blank on paper. One that fails to
  // decode is passed over, so that a broken logo doesn't hold up the ticket.
  const pictures = [...stage.querySelectorAll('img')].map(picture => picture.decode().catch(() => {}));
  await Promise.all([document.fonts.ready, ...pictures]);
  await new Promise<void>(done => {
    // Listening has to start before `print()`: where that call blocks until the dialog closes, the
    // event may already be over when it returns, and the promise would never settle.
    addEventListener('afterprint', () => done(), { once: true });
    print();
  });
}
