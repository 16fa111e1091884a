/*
 * Takes a document either as the query string asks or from messages of the window around or behind
 * the page, draws its first copy and prints it through the app, the service or the system's
 * dialog. Both ways in meet in display, which stores the document in shown; the print methods read
 * it there, so display has to run before them. Printing starts from a timer with autoprint or a
 * popup, else from a button. The outcome goes to the parent window when the request carries a
 * token.
 */
import { draw, html } from '../../shared/page/html';
import { PREVIEW_CLOSE, PREVIEW_DATA, PREVIEW_READY, type PrintReply } from '../../shared/printing/print-hand-off';
import type { KitchenRevision } from '../../shared/records';
import type { ReceiptData } from '../document/receipt-data';
import { TicketTooLong } from '../paper/raster';
import { type AppJobs, begunEarly, jobsForApp, printNative, printThroughService, printWithDialog } from './print-paths';
import { resolveNativePrinter } from './printer-target';
import { type PageRequest, pageRequest, readDocument } from './receipt-source';
import { languageCopies, type ShownDocument, shownDocument } from './shown-document';
import { onePageEach, sheetsOf } from './tickets';

/** Everybody sees the document for a moment before it prints by itself. */
const BEFORE_AUTOPRINT = 250;
const BEFORE_POPUP_PRINT = 180;
const MESSAGE_TIME = 4200;

/** Shows one document of an order and prints it. */
export function startReceiptPage(): void {
  const page = new ReceiptPage(pageRequest(location.search));
  void page.start();
}

class ReceiptPage {
  private readonly name = element('document-name');
  private readonly summary = element('printer-summary');
  private readonly stage = element('receipt-stage');
  private readonly message = element('receipt-message');
  private readonly systemButton = element<HTMLButtonElement>('system-print');
  private readonly lanButton = element<HTMLButtonElement>('lan-print');
  private messageTimer: ReturnType<typeof setTimeout> | undefined;
  private shown: ShownDocument | undefined;

  constructor(private readonly request: PageRequest) {
    this.systemButton.addEventListener('click', () => void this.printByHand());
    this.lanButton.addEventListener('click', () => void this.printLan());
    element('close-window').addEventListener('click', () => {
      // A frame can't close itself with close(), so the window around it is asked to.
      if (request.posPreview && parent !== window) parent.postMessage({ type: PREVIEW_CLOSE }, location.origin);
      else close();
    });
  }

  async start(): Promise<void> {
    if (this.request.preview) return this.followPreviews();
    try {
      const document = await readDocument(this.request);
      if (document) await this.display(document.data, document.selection);
      else this.notice('No sales order was selected.');
    } catch (failure) {
      // Failures to read and to draw end here; those of an automatic print come later, from a
      // timer, and are handled in printSoon.
      this.reply(failure as Error);
      this.notice((failure as Error).message);
    }
  }

  /** Shows whatever the window around or behind this page sends. */
  private followPreviews(): void {
    document.body.classList.add('embedded-print-preview');
    let printed = '';
    addEventListener('message', async ({ origin, source, data }: MessageEvent) => {
      // Without an opener, opener is null, and a message with a null source would match it; hence
      // the check that source is set.
      const isOwn = origin === location.origin && !!source && (source === parent || source === opener);
      if (!isOwn || data?.type !== PREVIEW_DATA || !data.data) return;
      // Registers send a ticket twice, in case the page was not ready; the kitchen must not cook it twice.
      const message = this.request.popupPrint ? JSON.stringify(data) : '';
      if (message && message === printed) return;
      // Remembered before the drawing starts, so a twin that arrives meanwhile is dropped too.
      // Plain previews leave message empty and are redrawn each time.
      printed = message;
      try {
        await this.display(data.data, data.selection ?? null);
      } catch (failure) {
        return this.notice((failure as Error).message);
      }
      if (this.request.popupPrint) this.printSoon(BEFORE_POPUP_PRINT, () => this.printSystem());
    });
    // Sent after the listener is in place, or the answer could arrive unheard.
    parent.postMessage({ type: PREVIEW_READY }, location.origin);
  }

  private async display(data: ReceiptData, selection: KitchenRevision | null): Promise<void> {
    const { preview, registerKitchen, autoprint } = this.request;
    const shown = shownDocument(data, selection, registerKitchen);
    this.shown = shown;
    await this.showFirstCopy();
    if (preview) return;

    this.systemButton.disabled = false;
    const device = resolveNativePrinter(shown.data);
    // The tickets get the time at which printing is due, 250 ms ahead, although the first is drawn
    // before that. Nothing is drawn on this line: the generator waits for its first next().
    const jobs = autoprint ? jobsForApp(shown, Date.now() + BEFORE_AUTOPRINT) : undefined;
    const [copy] = languageCopies(shown.data);
    const { title } = globalThis.NalvoPrintRenderer!.buildDocument(copy!);
    this.name.textContent = `Kuvo POS · ${title}`;
    document.title = `${title} — Kuvo POS`;
    this.summary.textContent = printerSummary(shown.data, !!device);
    const isLan = shown.data.profile?.printer?.mode === 'lan';
    this.lanButton.hidden = !isLan;
    if (device && device.transport !== 'tcp') this.systemButton.textContent = 'Print directly with Android';
    if (!autoprint) return;
    // Uses the delay to draw the first ticket. When the app doesn't reach the printer this stays
    // undefined, and the print method turns to the service or the dialog.
    const prepared = jobs && begunEarly(jobs);
    this.printSoon(BEFORE_AUTOPRINT, () => (isLan ? this.printLan(prepared) : this.printSystem({ prepared })));
  }

  private async showFirstCopy(): Promise<void> {
    const { data, selection } = this.shown!;
    const [copy] = languageCopies(data);
    draw(this.stage, onePageEach(await sheetsOf(copy!, selection, Date.now())));
  }

  /**
   * The timer runs outside the caller's try, so failures are shown and reported here. printLan
   * handles its own and doesn't reject, so they aren't reported twice.
   */
  private printSoon(delay: number, print: () => Promise<void>): void {
    setTimeout(() => {
      print().catch(failure => {
        this.flash((failure as Error).message, true);
        this.reply(failure as Error);
      });
    }, delay);
  }

  /** A second press while the first one prints must not print again. */
  private async printByHand(): Promise<void> {
    this.systemButton.disabled = true;
    try {
      await this.printSystem({ byHand: true });
    } catch (failure) {
      this.flash((failure as Error).message, true);
    } finally {
      this.systemButton.disabled = false;
    }
  }

  /** On the printer that the app reaches, else with the system's dialog. */
  private async printSystem({
    byHand = false,
    prepared,
  }: {
    byHand?: boolean;
    prepared?: AppJobs;
  } = {}): Promise<void> {
    const jobs = prepared ?? jobsForApp(this.shown!);
    try {
      // Without await the promise would leave the try before it fails, and the catch below would
      // miss a TicketTooLong.
      if (jobs) return await this.printOnDevice(jobs);
    } catch (failure) {
      // The dialog can print on several pages what is too long for a printer.
      if (!byHand || !(failure instanceof TicketTooLong)) throw failure;
    }
    await printWithDialog(this.shown!, pages => {
      draw(this.stage, pages);
      return this.stage;
    });
    // The afterprint event also fires when the dialog is cancelled, so this success means that the
    // dialog has closed, not that paper came out.
    this.reply(null);
    // The dialog's pages took the place of the first copy on the stage, so it is drawn again. A
    // failure here is dropped, as success has already been reported.
    await this.showFirstCopy().catch(() => {});
  }

  private async printLan(prepared?: AppJobs): Promise<void> {
    this.lanButton.disabled = true;
    this.lanButton.textContent = 'Sending…';
    try {
      const jobs = prepared ?? jobsForApp(this.shown!);
      if (jobs) return await this.printOnDevice(jobs);
      await printThroughService(this.shown!, this.request.routeId);
      this.flash('Print job sent to the LAN printer.');
      this.reply(null);
    } catch (failure) {
      this.flash((failure as Error).message, true);
      this.reply(failure as Error);
    } finally {
      this.lanButton.disabled = false;
      this.lanButton.textContent = 'Print directly to LAN';
    }
  }

  private async printOnDevice(jobs: AppJobs): Promise<void> {
    await printNative(jobs);
    this.flash('Print job sent by the Android POS bridge.');
    this.reply(null);
  }

  /** Tells the queue how its job ended. An empty message must not pass for success. */
  private reply(failure: Error | null): void {
    const { printToken } = this.request;
    const reply: PrintReply = {
      printToken,
      error: failure && (failure.message || 'The document could not be printed.'),
    };
    if (printToken) parent.postMessage(reply, location.origin);
  }

  /** In the place of a document. */
  private notice(text: string): void {
    this.summary.textContent = '';
    draw(this.stage, html`<p class="receipt-notice">${text}</p>`);
  }

  private flash(text: string, isFailure = false): void {
    // A message shown 4000 ms after another would vanish after 200 ms if the older timer still
    // ran.
    clearTimeout(this.messageTimer);
    this.message.textContent = text;
    this.message.className = isFailure ? 'shown failed' : 'shown';
    this.messageTimer = setTimeout(() => {
      this.message.className = '';
    }, MESSAGE_TIME);
  }
}

function printerSummary({ profile }: ReceiptData, onDevice: boolean): string {
  const { layout, printer, printer_device: device } = profile ?? {};
  const paper = `${layout?.paper_width ?? '80'} mm`;
  if (onDevice) return `Android direct · ${device?.name || printer?.host || 'Printer'} · ${paper}`;
  if (printer?.mode === 'lan')
    return `Direct LAN · ${printer.host || 'address not set'}:${printer.port ?? 9100} · ${paper}`;
  return `System printer · Bluetooth, Wi-Fi, LAN, or USB · ${paper}`;
}

/**
 * An id missing from the markup gives null despite the type, and fails at its first use.
 */
function element<Found extends HTMLElement = HTMLElement>(id: string): Found {
  return document.getElementById(id) as Found;
}
