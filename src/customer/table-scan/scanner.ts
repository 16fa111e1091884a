/*
 * Runs a dialog that gets a table's link from the camera, a chosen picture or a typed text. All
 * three ways end in accept, which checks the text, hands it to the page's callback and closes the
 * dialog when that succeeds. One abort controller marks the scanner as open or closed, and work
 * that resumes after waiting checks it before touching the dialog. Two flags keep a starting
 * camera, a picture being read and a link being checked from getting in each other's way.
 */
import { keepFocusInside } from '../../shared/page/focus';
import { draw } from '../../shared/page/html';
import { closeWithBack } from '../../shared/page/phone-back';
import { Camera, cameraError } from './camera';
import { CodeReader } from './code-reader';
import { scannerMarkup, type Words } from './scanner-markup';
import { tableCodeFromQr } from './table-code';

export interface ScannerOptions {
  storePublicId: string;
  /** Takes a link that names a table here. What it rejects with is shown, and the guest tries again. */
  onResult(text: string, options: { signal: AbortSignal }): Promise<unknown>;
  tr?: Words;
}

/**
 * Counted from the end of one reading to the start of the next, so slow readings don't pile up.
 */
const FRAME_PAUSE_MS = 180;
const SAME_CODE_PAUSE_MS = 2500;
const LARGEST_PICTURE = 10 * 1024 * 1024;

/**
 * At most one scanner is open; opening another closes this one first.
 */
let openScanner: Scanner | null = null;

/** Opens the scanner in place of an open one, and starts the camera. */
export function open(options: ScannerOptions): { close(): void } {
  openScanner?.close();
  const scanner = new Scanner(options);
  openScanner = scanner;
  void scanner.startCamera();
  return { close: () => scanner.close() };
}

export function closeScanner(): void {
  openScanner?.close();
}

class Scanner {
  private readonly tr: Words;
  private readonly backdrop = document.createElement('div');
  /**
   * Taken before the constructor moves the focus, so that close can give it back.
   */
  private readonly opener = document.activeElement as HTMLElement | null;
  /**
   * Aborting it removes the listeners on the document, tells the page's callback to stop, and
   * makes isOpen false for good.
   */
  private readonly closing = new AbortController();
  private readonly camera: Camera;
  private readonly reader = new CodeReader();
  private readonly letGo: () => void;
  /**
   * Set while a picture is read or a text is checked. Camera frames are then skipped and the
   * controls switched off.
   */
  private isBusy = false;
  private isStarting = false;
  private frame: ReturnType<typeof setTimeout> | undefined;
  private last = { text: '', at: 0 };

  constructor(private readonly options: ScannerOptions) {
    this.tr = options.tr ?? (text => text);
    this.backdrop.className = 'backdrop scanner';
    draw(this.backdrop, scannerMarkup(this.tr));
    document.body.append(this.backdrop);
    // The markup must be drawn by now, since the camera needs its video element.
    this.camera = new Camera(this.find('video'));
    this.letGo = coverDialog();
    this.listen();
    this.control('close').focus();
  }

  close(): void {
    if (!this.isOpen) return;
    // This comes first, so that a repeated close returns at once and pending work finds the
    // scanner closed.
    this.closing.abort();
    this.stopCamera();
    this.backdrop.remove();
    this.letGo();
    if (openScanner === this) openScanner = null;
    // The page may have opened its own dialog meanwhile.
    const dialog = document.querySelector<HTMLElement>('#guest-modal [role]');
    // If a dialog is there that doesn't hold the opener, it was put over it, and the focus belongs
    // in the dialog. An element that has left the page is passed over.
    const next = dialog && !dialog.contains(this.opener) ? dialog : this.opener;
    if (next?.isConnected) next.focus();
  }

  async startCamera(): Promise<void> {
    if (this.isStarting || this.isBusy || !this.isOpen) return;
    this.stopCamera();
    if (!Camera.isAllowed) {
      this.fail('Camera scanning requires HTTPS. Choose a QR image or paste the table QR link instead.');
      return;
    }
    this.isStarting = true;
    this.showControls();
    this.tell('Waiting for camera permission…');
    try {
      // The permission prompt can stay open for long. By the time it is answered the scanner may
      // be closed or the page hidden, and the camera must not stay on then.
      const isWanted = () => this.isOpen && document.visibilityState !== 'hidden';
      if (!(await this.camera.start(isWanted))) return;
      // The failure is turned into a value because the catch below words everything as a camera
      // problem, which would hide that the decoder didn't load.
      const prepared = await this.reader.prepare().catch((failure: Error) => failure);
      if (!this.isOpen) return;
      if (prepared) {
        this.stopCamera();
        this.fail(prepared.message);
        return;
      }
      // The page may have been hidden while the reader got ready, which stops the camera but
      // leaves the scanner open.
      if (!this.camera.isOn) return;
      this.control('camera').textContent = this.tr('Restart camera');
      this.tell('Point the camera at your table QR.');
      void this.scanFrame();
    } catch (failure) {
      this.stopCamera();
      // A camera that was paused while it started isn't busy.
      if (this.isOpen && document.visibilityState !== 'hidden') this.fail(cameraError(failure));
    } finally {
      this.isStarting = false;
      this.showControls();
    }
  }

  private get isOpen(): boolean {
    return !this.closing.signal.aborted;
  }

  /**
   * Can be called with the camera off as well. It also cancels the next frame that is due.
   */
  private stopCamera(): void {
    clearTimeout(this.frame);
    this.camera.stop();
    this.control('camera').textContent = this.tr('Start camera');
  }

  /**
   * Reads one frame and plans the next only when done, until the scanner closes or the camera
   * stops.
   */
  private async scanFrame(): Promise<void> {
    if (!this.isOpen || !this.camera.isOn) return;
    try {
      const text = !this.isBusy && this.camera.hasFrame && (await this.reader.read(this.find('video')));
      // A code held in view is read again about every 180 ms. If the page rejected it, the same
      // text is tried again only after 2500 ms, counted from when its check began, while another
      // code goes through at once.
      if (text && (text !== this.last.text || Date.now() - this.last.at > SAME_CODE_PAUSE_MS)) {
        this.last = { text, at: Date.now() };
        // A rejected code doesn't throw here, since accept shows the message itself, so scanning
        // goes on. What reaches the catch is a failed reading, and that stops the camera.
        await this.accept(text);
      }
    } catch (failure) {
      if (!this.isOpen) return;
      this.stopCamera();
      this.fail((failure as Error).message);
    }
    if (this.isOpen && this.camera.isOn) this.frame = setTimeout(() => void this.scanFrame(), FRAME_PAUSE_MS);
  }

  private async readPicture(chooser: HTMLInputElement): Promise<void> {
    const file = chooser.files?.[0];
    if (!file || this.isBusy) return;
    if (file.size > LARGEST_PICTURE) {
      // With the value emptied, choosing the same file again still fires a change event.
      chooser.value = '';
      this.fail('Choose a QR image smaller than 10 MB.');
      return;
    }
    this.stopCamera();
    this.setBusy(true);
    this.tell('Reading QR image…');
    const picture = new Image();
    picture.src = URL.createObjectURL(file);
    try {
      await picture.decode().catch(() => {
        throw new Error('Unable to read this QR image.');
      });
      const text = await this.reader.read(picture);
      if (!this.isOpen) return;
      if (!text) throw new Error('No QR code was found in this image. Try a clearer photo.');
      // accept returns at once while the scanner is busy, so the flag must be cleared before the
      // call.
      this.setBusy(false);
      await this.accept(text);
    } catch (failure) {
      if (this.isOpen) this.fail((failure as Error).message || 'Unable to read this QR image.');
    } finally {
      // The browser holds on to the file until its address is revoked, so this happens after
      // failures too.
      URL.revokeObjectURL(picture.src);
      chooser.value = '';
      this.setBusy(false);
    }
  }

  private async accept(text: string): Promise<void> {
    if (!this.isOpen || this.isBusy) return;
    this.setBusy(true);
    this.tell('Checking table QR…');
    const { signal } = this.closing;
    try {
      // The result is dropped: what matters is that a throw here shows its message and keeps the
      // text from the callback.
      tableCodeFromQr(text, this.options.storePublicId, location.href);
      await this.options.onResult(text, { signal });
      this.close();
    } catch (failure) {
      // When the guest has closed the scanner meanwhile, a late failure is not shown.
      if (this.isOpen) this.fail((failure as Error).message || 'Unable to verify this table. Please try again.');
    } finally {
      this.setBusy(false);
    }
  }

  private listen(): void {
    const { signal } = this.closing;
    this.backdrop.addEventListener('click', ({ target }) => {
      // A click may land on the icon inside a button, hence the search upwards. The link button is
      // left to the form's submit event.
      const { scan } = (target as Element).closest('button')?.dataset ?? {};
      if (target === this.backdrop || scan === 'close') this.close();
      else if (scan === 'camera') void this.startCamera();
    });
    // A button that is switched off meanwhile loses the focus, so the keys are heard everywhere.
    const onKey = (event: KeyboardEvent) => {
      if (event.key === 'Tab') keepFocusInside(this.backdrop.firstElementChild!, event);
      if (event.key !== 'Escape') return;
      // Listening in the capture phase and stopping the event keeps Escape from also reaching
      // handlers further down the page.
      event.stopPropagation();
      event.preventDefault();
      this.close();
    };
    document.addEventListener('keydown', onKey, { signal, capture: true });
    // The function that closeWithBack returns runs when the scanner closes, whichever way that
    // happens.
    signal.addEventListener(
      'abort',
      closeWithBack(() => this.close()),
    );
    this.control('picture').addEventListener(
      'change',
      ({ target }) => void this.readPicture(target as HTMLInputElement),
    );
    this.find<HTMLFormElement>('form').addEventListener('submit', event => {
      event.preventDefault();
      void this.accept(this.find<HTMLInputElement>('[name="link"]').value);
    });
    // Hiding the page turns the camera off, and coming back doesn't turn it on again; the guest
    // has to press the button.
    const pause = () => {
      if (document.visibilityState !== 'hidden') return;
      this.stopCamera();
      this.tell('Camera paused. Tap Start camera to resume.');
    };
    document.addEventListener('visibilitychange', pause, { signal });
  }

  private setBusy(busy: boolean): void {
    this.isBusy = busy;
    this.showControls();
  }

  private showControls(): void {
    this.control('link').disabled = this.isBusy;
    this.control('picture').disabled = this.isBusy;
    this.control('camera').disabled = this.isBusy || this.isStarting;
  }

  private tell(message: string, isError = false): void {
    const status = this.find('.scan-status');
    status.textContent = this.tr(message);
    status.classList.toggle('error', isError);
  }

  private fail(message: string): void {
    this.tell(message, true);
  }

  private control(name: string): HTMLButtonElement {
    return this.find(`[data-scan="${name}"]`);
  }

  /**
   * The search runs in the backdrop and not in the document, so it still finds the controls after
   * close has removed them, as when a camera start ends late. The selector must match something in
   * the markup.
   */
  private find<Found extends HTMLElement = HTMLVideoElement>(selector: string): Found {
    return this.backdrop.querySelector<Found>(selector)!;
  }
}

/** The dialog below can't be used meanwhile. What comes back undoes it. */
function coverDialog(): () => void {
  const host = document.getElementById('guest-modal');
  // The earlier state is noted so that a dialog that was already inert or hidden is left that way
  // afterwards. Without such a dialog both steps do nothing.
  const [wasInert, wasHidden] = [host?.inert, host?.getAttribute('aria-hidden')];
  if (host) host.inert = true;
  host?.setAttribute('aria-hidden', 'true');
  return () => {
    if (host) host.inert = !!wasInert;
    if (wasHidden) host?.setAttribute('aria-hidden', wasHidden);
    else host?.removeAttribute('aria-hidden');
  };
}
