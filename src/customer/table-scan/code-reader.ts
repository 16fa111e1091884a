/*
 * Turns a video frame or a picture into the text of its QR code. A read asks the platform's
 * detector first, if prepare has found one, and otherwise or when that finds nothing draws the
 * source on a canvas for the decoder script. That script is fetched on first need, and its loading
 * promise is shared by all readers.
 */
import { packageAddress } from '../../shared/page/package-address';

/** What a code can be read from: a camera's frame or a picture. */
export type CodeSource = HTMLVideoElement | HTMLImageElement;

interface Detector {
  detect(source: CodeSource): Promise<{ rawValue: string }[]>;
}
type DetectorType = { new (options: { formats: string[] }): Detector; getSupportedFormats(): Promise<string[]> };

const LONGEST_SIDE = 1100;
const FORMAT = 'qr_code';

/** Reads QR codes with what the platform has, and with the decoder that the page brings where that finds nothing. */
export class CodeReader {
  private detector: Detector | null = null;
  private readonly canvas = document.createElement('canvas');
  /**
   * Fields are set in order, so the canvas must be declared above this one. The hint suits a
   * surface whose pixels are read back at each decoding.
   */
  private readonly surface = this.canvas.getContext('2d', { willReadFrequently: true });

  /** Fails when nothing here can read codes. */
  async prepare(): Promise<void> {
    this.detector = await platformDetector();
    if (!this.detector) await loadDecoder();
  }

  /**
   * Null means that no code was found. It rejects when the decoder is needed and can't be loaded.
   * Without an earlier prepare there is no detector, and the decoder does all the work.
   */
  async read(source: CodeSource): Promise<string | null> {
    return (await this.detect(source)) || this.decode(source, await loadDecoder());
  }

  private async detect(source: CodeSource): Promise<string | undefined> {
    try {
      return (await this.detector?.detect(source))?.[0]?.rawValue;
    } catch {
      // One failure switches the detector off until the next prepare, so later reads go straight
      // to the decoder.
      this.detector = null;
      return undefined;
    }
  }

  private decode(source: CodeSource, decoder: Decoder): string | null {
    const [width, height] =
      'videoWidth' in source ? [source.videoWidth, source.videoHeight] : [source.naturalWidth, source.naturalHeight];
    // A video has no size before its metadata is there, and reading pixels from an empty canvas
    // would throw.
    if (!width || !height || !this.surface) return null;
    // Large sources are shrunk and small ones never enlarged: 4000 by 3000 gives a scale of 0.275
    // and a canvas of 1100 by 825.
    const scale = Math.min(1, LONGEST_SIDE / Math.max(width, height));
    this.canvas.width = Math.round(width * scale);
    this.canvas.height = Math.round(height * scale);
    this.surface.drawImage(source, 0, 0, this.canvas.width, this.canvas.height);
    return decoder(this.surface.getImageData(0, 0, this.canvas.width, this.canvas.height));
  }
}

/**
 * Null when the class is missing, doesn't know QR codes or fails while being asked; the caller
 * then turns to the decoder.
 */
async function platformDetector(): Promise<Detector | null> {
  const { BarcodeDetector } = globalThis as { BarcodeDetector?: DetectorType };
  try {
    const formats = await BarcodeDetector?.getSupportedFormats();
    return BarcodeDetector && formats?.includes(FORMAT) ? new BarcodeDetector({ formats: [FORMAT] }) : null;
  } catch {
    return null;
  }
}

type Decoder = NonNullable<typeof globalThis.KuvoQrDecoder>;

let loading: Promise<Decoder> | null = null;

/** One load for all who ask; after a failed one, the next need tries again. */
function loadDecoder(): Promise<Decoder> {
  loading ??= new Promise<Decoder>((done, fail) => {
    if (globalThis.KuvoQrDecoder) return done(globalThis.KuvoQrDecoder);
    const script = document.createElement('script');
    // Clearing the shared promise is what allows another try. The script's events come after the
    // assignment above has finished, so it can't overwrite the null.
    const giveUp = () => {
      script.remove();
      loading = null;
      fail(new Error('QR scanner could not load. Please reconnect and try again.'));
    };
    script.src = packageAddress('qr-decoder.js');
    // A script that loads without setting the global counts as failed too.
    script.onload = () => (globalThis.KuvoQrDecoder ? done(globalThis.KuvoQrDecoder) : giveUp());
    script.onerror = giveUp;
    document.head.append(script);
  });
  return loading;
}
