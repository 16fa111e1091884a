/*
 * Turns the current design into downloads: one picture of the current card, or a ZIP with one for
 * each selected table. Both ways run inside whileBusy, ask for codes, draw through picture and
 * hand a blob to download. Cancelling ends the wait at once but can't stop work that is under way,
 * so the work itself checks the signal after its longer waits, before it stores or downloads
 * anything.
 */
import type { Target } from '../../shared/requests/service/consoles/qr-studio';
import type { Design } from '../qr-artwork/qr-design';
import { setBusy } from './busy';
import { cardFonts } from './card-fonts';
import { design } from './design';
import { artworkLogo, release } from './logo';
import { codes } from './preview';
import { PrintArchive } from './print-archive';
import { part, type Studio, sameSource, say, sayFailure, write } from './studio';

/**
 * Exactly 250 still pass; with 251 nothing is requested.
 */
const MOST_TABLES = 250;
/**
 * Milliseconds until the address of a download is released. Released too soon, it could be gone
 * before the browser has read the file.
 */
const DOWNLOAD_TAKES = 30_000;

type Format = 'png' | 'jpeg';

async function exportSingle(studio: Studio, format: Format): Promise<void> {
  const { busy, previewOkay, currentId } = studio;
  // previewOkay is false from a change until its preview is drawn, so a design that can't be drawn
  // isn't exported either.
  if (busy || !previewOkay || currentId === null) return;
  await whileBusy(studio, async wanted => {
    progress(studio, 'Preparing print artwork…');
    // Asks anew even if the cache knows this card, then leaves the answer there for the preview.
    // The check in between keeps an answer that comes after a cancel out of the cache.
    const [target] = await codes(studio, [currentId]);
    wanted.throwIfAborted();
    studio.cache.set(currentId, target!);
    const look = design(studio);
    const file = await withCanvas(canvas => picture(studio, target!, { look, format, canvas }));
    wanted.throwIfAborted();
    download(studio, file, globalThis.KuvoQrArtwork!.filename(target!, look, format));
    progress(studio, 'Artwork downloaded. Size and DPI are embedded in the file.');
  });
}

async function exportZip(studio: Studio): Promise<void> {
  const { busy, selected, source } = studio;
  if (busy || !selected.size || !source) return;
  if (selected.size > MOST_TABLES) {
    say(studio, `Export up to ${MOST_TABLES} tables per ZIP. Select a smaller batch.`, true);
    return;
  }
  await whileBusy(studio, async wanted => {
    // Read once, before the first wait, so that all pictures and the manifest share one design and
    // one format.
    const look = design(studio);
    const format = part<HTMLSelectElement>(studio, 'format').value as Format;
    const targets = await codes(studio, [...selected]);
    wanted.throwIfAborted();
    const archive = new PrintArchive(source, look, format);
    await withCanvas(async canvas => {
      for (const [index, target] of targets.entries()) {
        // One after the other, because the cards share a canvas: the next drawing would cover this
        // one before it is encoded.
        await archive.add(target, await picture(studio, target, { look, format, canvas }));
        wanted.throwIfAborted();
        progress(studio, `Preparing ${index + 1} of ${targets.length}: ${target.table?.name}`);
        // Others get their turn: the page is painted, and a press on "Cancel batch" is heard.
        await new Promise(done => setTimeout(done));
        // A cancel pressed during the pause shows up only now.
        wanted.throwIfAborted();
      }
    });
    download(studio, archive.finish(), `kuvo-qr-tables-${source.company.id}-${source.outlet.id}.zip`);
    progress(studio, `${targets.length} table artworks downloaded with print notes.`);
  });
}

/** One export at a time. Cancelled, it ends at once; what it still has in hand comes to nothing. */
async function whileBusy(studio: Studio, work: (wanted: AbortSignal) => Promise<void>): Promise<void> {
  const isCurrent = sameSource(studio);
  const stop = new AbortController();
  // Each run puts its own function here. The error given to abort is what the race rejects with,
  // and so the message that is shown.
  studio.cancelBatch = () => stop.abort(new Error('Batch cancelled.'));
  const cancelled = new Promise<never>((_, fail) => {
    stop.signal.addEventListener('abort', () => fail(stop.signal.reason));
  });
  const focused = document.activeElement as HTMLElement | null;
  say(studio, '');
  setBusy(studio, true);
  try {
    // If the cancel wins, the work rejects later on; the race has already taken charge of that
    // promise, so it isn't reported as unhandled.
    await Promise.race([work(stop.signal), cancelled]);
  } catch (error) {
    if (isCurrent()) {
      sayFailure(studio, error);
      progress(studio, '');
    }
  }
  if (!isCurrent()) return;
  setBusy(studio, false);
  // It was lost with the pressed button, or with "Cancel batch".
  if (document.activeElement === document.body) focused?.focus();
}

/** Its memory is many times that of a file: there is one for all cards, and at the end that is free. */
async function withCanvas<Result>(work: (canvas: HTMLCanvasElement) => Promise<Result>): Promise<Result> {
  const canvas = document.createElement('canvas');
  try {
    return await work(canvas);
  } finally {
    // Drops the pixels now, not when the element is collected, and after a failure too.
    canvas.width = 0;
  }
}

interface Print {
  look: Design;
  format: Format;
  canvas: HTMLCanvasElement;
}

async function picture(studio: Studio, target: Target, { look, format, canvas }: Print): Promise<Blob> {
  const { render, exportImage } = globalThis.KuvoQrArtwork!;
  // render takes the logo as a finished picture and draws without waiting, so logo and fonts must
  // be there first.
  const [logo] = await Promise.all([artworkLogo(studio, target, look), cardFonts()]);
  return exportImage(render(target, look, { logo, canvas }), format);
}

function progress(studio: Studio, text: string): void {
  write(studio, 'progress', text);
}

function download(studio: Studio, file: Blob, name: string): void {
  const link = document.createElement('a');
  link.href = URL.createObjectURL(file);
  link.download = name;
  // release revokes only addresses that are in this set.
  studio.objectUrls.add(link.href);
  document.body.append(link);
  link.click();
  link.remove();
  setTimeout(() => release(studio, link.href), DOWNLOAD_TAKES);
}

export function bindExports(studio: Studio): void {
  for (const format of ['png', 'jpeg'] as const)
    part(studio, format).addEventListener('click', () => exportSingle(studio, format));
  part(studio, 'zip').addEventListener('click', () => exportZip(studio));
  // Looks up cancelBatch at the press, since each run replaces it.
  part(studio, 'cancel').addEventListener('click', () => studio.cancelBatch());
}
