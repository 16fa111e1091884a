/*
 * Opens a dialog in which an employee is photographed for attendance, and resolves with the
 * picture and a note, or with null. bindCamera runs the dialog between two states, live video
 * without a photo and a preview with one, and `show` is the step between them. A photo comes from
 * a video frame or from a chosen file, so the dialog works without a live camera too. Closing
 * leads through onClose, which switches the camera off before the caller gets the result. Waiting
 * steps check `hasEnded`, because the dialog may be gone when the camera answers.
 */
import { html, type Markup, raw } from '../../../shared/page/html';
import { textArea } from '../../../shared/screen/fields';
import { closeModal, modal } from '../../../shell/dialogs/dialogs';
import { toast } from '../../../shell/dialogs/notices';
import { $ } from '../../../shell/dom';
import { tr } from '../../../shell/texts/language';
import { ACTION_LABELS, type AttendanceAction } from './attendance-day';

export interface AttendanceCapture {
  /**
   * A JPEG when taken from the video; a chosen file is kept as it is, in its own format and size.
   */
  photo: Blob;
  notes: string;
}

/**
 * Widest picture taken from the video, in pixels; smaller ones aren't enlarged.
 */
const WIDEST = 1280;
const QUALITY = 0.82;

/** Takes a picture of whoever comes or goes; null when they leave it. The camera is on as long as the dialog is there. */
export function attendanceCapture(
  employeeName: string,
  action: AttendanceAction,
  written = '',
): Promise<AttendanceCapture | null> {
  return new Promise(resolve => {
    // Stays null unless the confirm button sets it, so any other way of closing counts as leaving
    // it.
    let result: AttendanceCapture | null = null;
    // Does nothing until bindCamera has run, which needs the dialog's elements on the page first.
    let end = () => {};
    modal({
      title: tr('Attendance'),
      subtitle: `${employeeName} · ${tr(ACTION_LABELS[action])}`,
      subtitleIsName: true,
      wide: true,
      trackChanges: false,
      body: captureForm(written),
      footer: html`<button type="button" class="button primary" data-camera-confirm disabled>${tr('Confirm')}</button>`,
      onClose: () => {
        end();
        resolve(result);
      },
    });
    // The result has to be set before closeModal, since onClose resolves with whatever stands
    // there.
    end = bindCamera(capture => {
      result = capture;
      closeModal();
    });
  });
}

/**
 * The photo button starts disabled until a camera runs. The video is muted and plays inline, as
 * browsers otherwise may refuse to start it by itself or open it full screen.
 */
function captureForm(written: string): Markup {
  const notes = textArea({
    name: 'notes',
    label: tr('Notes'),
    value: written,
    placeholder: tr('Reason for late arrival, sick leave, or another note (optional)'),
    hint: tr('Optional · maximum 500 characters'),
    more: html`maxlength="500"`,
  });
  return html`<div class="attendance-capture">
    <div class="camera-stage">
      <video muted playsinline autoplay></video>
      <img alt="${tr('Attendance photo preview')}" hidden>
      <div class="camera-status" role="status"></div>
    </div>
    <div class="camera-side">
      <button type="button" class="button primary" data-camera-take disabled>◎ ${tr('Take photo')}</button>
      <label class="button">${tr('Use device camera')}<input type="file" accept="image/jpeg,image/png,image/webp" capture="user"></label>
      ${raw(notes)}
    </div>
  </div>`;
}

/** Runs the open dialog. The returned function switches everything off. */
function bindCamera(done: (capture: AttendanceCapture | null) => void): () => void {
  const root = $('.attendance-capture')!;
  const video = $<HTMLVideoElement>('video', root)!;
  const preview = $<HTMLImageElement>('img', root)!;
  const status = $('.camera-status', root)!;
  const take = $<HTMLButtonElement>('[data-camera-take]', root)!;
  // Looked for in the whole page, because the footer lies outside the form's root.
  const confirm = $<HTMLButtonElement>('[data-camera-confirm]')!;
  let stream: MediaStream | null = null;
  let photo: Blob | null = null;
  let hasEnded = false;

  // A stream can outlive its camera: once a device is unplugged or its permission withdrawn, the
  // tracks are "ended" though the stream is still there.
  const isRunning = () => !!stream?.getTracks().some(({ readyState }) => readyState === 'live');
  // Takes untranslated lines and translates them here; without any line the status is hidden.
  const showStatus = (...lines: string[]) => {
    status.replaceChildren(...lines.map(line => Object.assign(document.createElement('p'), { textContent: tr(line) })));
    status.hidden = !lines.length;
  };

  const start = async () => {
    showStatus('Starting camera…');
    status.classList.add('starting');
    try {
      const opened = await openCamera();
      // The dialog closed while the camera was being opened. The cleanup found no stream yet, so
      // the late one must be stopped here, or the camera would stay on.
      if (hasEnded) {
        stop(opened);
        return;
      }
      stream = opened;
      video.srcObject = opened;
      if (!photo) take.disabled = false;
      showStatus();
    } catch (failure) {
      // With a file already chosen, a camera that fails no longer matters, and its message would
      // cover the preview.
      if (hasEnded || photo) return;
      showStatus(reasonOf(failure as Error), 'Use the device camera button below to take the required photo.');
    } finally {
      status.classList.remove('starting');
    }
  };

  // Shows a photo, or goes back to the live video with null. The old object URL is released first,
  // as it would otherwise hold the picture in memory. Without a photo the `src` attribute is
  // removed rather than emptied, because an empty one fires the error event that calls this again.
  const show = (taken: Blob | null) => {
    if (hasEnded) return;
    if (preview.src) URL.revokeObjectURL(preview.src);
    photo = taken;
    preview.hidden = !taken;
    video.hidden = !!taken;
    confirm.disabled = !taken;
    if (taken) {
      preview.src = URL.createObjectURL(taken);
      showStatus();
    } else preview.removeAttribute('src');
    take.textContent = taken ? `↻ ${tr('Retake photo')}` : `◎ ${tr('Take photo')}`;
    take.classList.toggle('primary', !taken);
    take.disabled = !taken && !isRunning();
    // Retaking after a chosen file may find no camera running, for instance because permission was
    // refused before; then it is asked for once more.
    if (!taken && !isRunning()) void start();
  };

  // A file that can't be shown proves nothing.
  preview.addEventListener('error', () => {
    if (hasEnded) return;
    show(null);
    toast(tr('Photo capture failed. Try again.'), 'error');
  });
  take.addEventListener('click', async () => {
    if (photo) {
      show(null);
      return;
    }
    // The width is 0 until the first picture data has come, and frameOf divides by it.
    if (!video.videoWidth) {
      toast(tr('Wait for the camera preview, then try again.'), 'error');
      return;
    }
    const taken = await frameOf(video);
    if (taken) show(taken);
    else toast(tr('Photo capture failed. Try again.'), 'error');
  });
  const picker = $<HTMLInputElement>('[type="file"]', root)!;
  picker.addEventListener('change', () => {
    const [file] = picker.files ?? [];
    if (file?.type.startsWith('image/')) show(file);
    // The same file can be chosen again.
    picker.value = '';
  });
  confirm.addEventListener('click', () => {
    if (photo) done({ photo, notes: $<HTMLTextAreaElement>('textarea', root)!.value.trim() });
  });

  // Caught in the capture phase on the window, before listeners further down, and stopped there,
  // so that Escape closes this dialog once and without a result.
  const onKey = (event: KeyboardEvent) => {
    if (event.key !== 'Escape') return;
    event.preventDefault();
    event.stopImmediatePropagation();
    done(null);
  };
  addEventListener('keydown', onKey, true);
  void start();
  // Removes the key listener with the same capture flag, without which it would stay. If the
  // camera is still opening, `stream` is null here and `start` stops it later.
  return () => {
    hasEnded = true;
    removeEventListener('keydown', onKey, true);
    stop(stream);
    video.srcObject = null;
    if (preview.src) URL.revokeObjectURL(preview.src);
  };
}

async function openCamera(): Promise<MediaStream> {
  const bridge = globalThis.POSBridge;
  if (bridge?.isAvailable) {
    // Inside the native host the permission is asked through its bridge before the page's own
    // request for the camera.
    const { allGranted } = await bridge.requestPermissions(['camera']);
    if (!allGranted) throw new Error('Camera permission is required for attendance.');
  }
  // Browsers have no cameras for pages that came over an open line.
  const devices = navigator.mediaDevices as MediaDevices | undefined;
  if (!devices?.getUserMedia) throw new Error('Live camera is unavailable. Use the device camera button.');
  // Wishes, not demands: with "ideal" a camera of another size or direction is accepted too.
  const picture = { facingMode: 'user', width: { ideal: 1280 }, height: { ideal: 960 } };
  return devices.getUserMedia({ audio: false, video: picture });
}

function stop(stream: MediaStream | null): void {
  for (const track of stream?.getTracks() ?? []) track.stop();
}

/**
 * Keeps the proportions: 1920 × 1080 becomes 1280 × 720, while 640 × 480 stays. Yields null when
 * the browser can't encode the picture.
 */
function frameOf(video: HTMLVideoElement): Promise<Blob | null> {
  const canvas = document.createElement('canvas');
  canvas.width = Math.min(WIDEST, video.videoWidth);
  canvas.height = Math.round((video.videoHeight * canvas.width) / video.videoWidth);
  canvas.getContext('2d')?.drawImage(video, 0, 0, canvas.width, canvas.height);
  return new Promise(done => canvas.toBlob(done, 'image/jpeg', QUALITY));
}

/** The browser's own words come in its language, and name devices that nobody knows. */
function reasonOf(failure: Error): string {
  // The name that browsers give a refused permission. Other browser errors get the general
  // sentence, while errors thrown in openCamera keep their own message, which showStatus
  // translates.
  if (failure.name === 'NotAllowedError') return 'Camera permission is required for attendance.';
  return (!(failure instanceof DOMException) && failure.message) || 'Camera could not start.';
}
