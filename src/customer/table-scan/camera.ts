const REFUSED = 'Camera permission was denied. Allow camera access in your browser, or choose a QR image.';
const MISSING = 'No camera was found. Choose a QR image or paste the table QR link.';
const BUSY = 'The camera is busy. Close other camera apps and try again, or choose a QR image.';
const OTHER = 'Unable to start the camera. Try again, choose a QR image, or paste the table QR link.';

/** By the name of the platform's failure. */
const MESSAGES: Readonly<Record<string, string>> = {
  NotAllowedError: REFUSED,
  SecurityError: REFUSED,
  NotFoundError: MISSING,
  NotReadableError: BUSY,
  AbortError: BUSY,
};

/** Why there is no camera picture, in words for the guest. */
export function cameraError(failure: unknown): string {
  return MESSAGES[(failure as Error | null)?.name ?? ''] ?? OTHER;
}

/** The picture of the camera at the back, as long as it runs. */
export class Camera {
  private stream: MediaStream | null = null;

  constructor(private readonly preview: HTMLVideoElement) {}

  get isOn(): boolean {
    return !!this.stream;
  }

  static get isAllowed(): boolean {
    return isSecureContext && !!navigator.mediaDevices?.getUserMedia;
  }

  /** False when nobody wants the picture any more by the time it is there. */
  async start(isWanted: () => boolean): Promise<boolean> {
    const video = { facingMode: { ideal: 'environment' }, width: { ideal: 1280 }, height: { ideal: 720 } };
    const stream = await navigator.mediaDevices.getUserMedia({ audio: false, video });
    if (!isWanted()) {
      stopTracks(stream);
      return false;
    }
    this.stream = stream;
    this.preview.srcObject = stream;
    await this.preview.play();
    return isWanted();
  }

  stop(): void {
    if (this.stream) stopTracks(this.stream);
    this.stream = null;
    this.preview.srcObject = null;
  }

  get hasFrame(): boolean {
    return this.preview.readyState >= HTMLMediaElement.HAVE_CURRENT_DATA;
  }
}

function stopTracks(stream: MediaStream): void {
  for (const track of stream.getTracks()) track.stop();
}
