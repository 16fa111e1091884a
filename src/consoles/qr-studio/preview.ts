/*
 * Draws the current card on the stage and writes its sizes and link beside it. schedule waits for
 * a pause and preview starts at once, but both end in paint. Each paint takes a new paintRevision
 * and gives up after its waits if that has moved on or the source has changed. previewOkay is true
 * only after a finished paint, and exportSingle depends on it.
 */
import type { DataOf } from '../../shared/requests/module-request';
import type { SentTo } from '../../shared/requests/service';
import type { Target } from '../../shared/requests/service/consoles/qr-studio';
import type { Artwork } from '../qr-artwork/qr-artwork';
import { buttons } from './busy';
import { cardFonts } from './card-fonts';
import { design } from './design';
import { artworkLogo } from './logo';
import { NO_TITLE } from './screen';
import { showArtwork } from './stage';
import { part, type Studio, sameSource, say, sayFailure, write } from './studio';
import { api } from './studio-request';

/**
 * Milliseconds: ten changes 50 ms apart lead to one drawing, 120 ms after the last.
 */
const PAUSE = 120;

/** Draws anew once somebody pauses. Until then the shown artwork is no longer what a download would hold. */
export function schedule(studio: Studio): void {
  say(studio, '');
  // Outdates a paint that is still waiting, which could otherwise set previewOkay for the design
  // before this change.
  studio.paintRevision++;
  studio.previewOkay = false;
  buttons(studio);
  clearTimeout(studio.timer);
  studio.timer = window.setTimeout(() => paint(studio), PAUSE);
}

export function preview(studio: Studio): void {
  say(studio, '');
  void paint(studio);
}

/** Whatever was said since the change that it follows stays. */
async function paint(studio: Studio): Promise<void> {
  // A direct preview may come while a scheduled one is pending; the card would then be drawn
  // twice.
  clearTimeout(studio.timer);
  const revision = ++studio.paintRevision;
  const isSameSource = sameSource(studio);
  const isCurrent = () => isSameSource() && studio.paintRevision === revision;
  const { active, source, currentId } = studio;
  studio.previewOkay = false;
  buttons(studio);
  if (!active || !source) return;
  if (currentId === null) return clearPreview(studio);
  // What is on its way must not be taken for the card before it.
  dim(studio, studio.shownId !== currentId);
  try {
    const look = design(studio);
    // Code and fonts don't need each other and load together. The logo has to follow, since a
    // saved one is found through the target.
    const [target] = await Promise.all([code(studio, currentId), cardFonts()]);
    const logo = await artworkLogo(studio, target, look);
    // From here to the end of the try nothing waits, so no other paint can come between. An
    // outdated one must stop before render, as all previews draw on the same studio.artwork.
    if (!isCurrent()) return;
    show(
      studio,
      target,
      globalThis.KuvoQrArtwork!.render(target, look, { logo, preview: true, canvas: studio.artwork }),
    );
    Object.assign(studio, { previewOkay: true, shownId: currentId });
    dim(studio, false);
  } catch (error) {
    // An outdated paint fails silently: the stage and the message belong to its successor.
    if (!isCurrent()) return;
    dim(studio, false);
    sayFailure(studio, error);
    // Who shapes a card looks here.
    write(studio, 'fault', (error as Error).message);
    part(studio, 'fault').hidden = false;
    part(studio, 'empty').hidden = true;
    showArtwork(studio, null);
    part(studio, 'specification').hidden = true;
  }
  // Reached after success and failure alike. An outdated paint has returned by now and leaves the
  // buttons to the newer one.
  buttons(studio);
}

/** A target with its code, asked for once as long as the outlet stays. */
async function code(studio: Studio, id: Target['id']): Promise<Target> {
  const known = studio.cache.get(id);
  if (known) return known;
  const isSameSource = sameSource(studio);
  const [target] = await codes(studio, [id]);
  // An answer that arrives after a change of outlet still goes to the caller, but not into the
  // cache.
  if (isSameSource()) studio.cache.set(id, target!);
  return target!;
}

export function codes(studio: Studio, target_ids: Target['id'][]): Promise<Target[]> {
  // Read from the two selects at the moment of the call; their values are text, and the request
  // carries numbers.
  const [company_id, store_id] = ['company', 'outlet'].map(name => Number(part<HTMLSelectElement>(studio, name).value));
  return api<DataOf<'POST /api/zorim/qr-studio/codes'>>(studio, '/codes', {
    company_id,
    store_id,
    target_ids,
  } as SentTo<'POST /api/zorim/qr-studio/codes'>);
}

function show(studio: Studio, { table, outlet, url }: Target, { canvas, dimensions }: Artwork): void {
  const { width, height, dpi, width_mm, height_mm, bleed_mm: bleed } = dimensions;
  // A target without a table is titled with the outlet's name alone.
  const title = table ? `${table.name} · ${outlet.name}` : outlet.name;
  part(studio, 'fault').hidden = true;
  part(studio, 'empty').hidden = true;
  write(studio, 'title', title);
  // Rounds to two decimals, and Number drops the zeros at the end: 100 gives "100.00" and then
  // 100, while 105.126 gives 105.13.
  const [across, down] = [width_mm, height_mm].map(side => Number(side.toFixed(2)));
  write(studio, 'print-size', `${across} × ${down} mm`);
  write(studio, 'pixels', `${width} × ${height} px`);
  write(studio, 'resolution', `${dpi} DPI${bleed ? ' · 3 mm bleed' : ''}`);
  part(studio, 'specification').hidden = false;
  write(studio, 'link', url);
  part<HTMLAnchorElement>(studio, 'link').href = url;
  part(studio, 'destination').hidden = false;
  showArtwork(studio, canvas, title);
}

function dim(studio: Studio, isWaiting: boolean): void {
  // The class goes on the parent because a change of surface overwrites the className of the stage
  // itself.
  part(studio, 'stage').parentElement!.classList.toggle('waiting', isWaiting);
}

/** As it is before anything was chosen. */
export function clearPreview(studio: Studio): void {
  // With null here, whichever card comes next counts as a different one and is dimmed until it is
  // drawn.
  studio.shownId = null;
  dim(studio, false);
  showArtwork(studio, null);
  part(studio, 'fault').hidden = true;
  part(studio, 'empty').hidden = false;
  write(studio, 'title', NO_TITLE);
  for (const name of ['specification', 'destination']) part(studio, name).hidden = true;
  write(studio, 'link', '');
  part(studio, 'link').removeAttribute('href');
}
