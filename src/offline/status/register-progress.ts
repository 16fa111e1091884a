import { draw, html } from '../../shared/page/html';
import { $ } from '../../shell/dom';
import { state } from '../../shell/state';
import { tr } from '../../shell/texts/language';

/** Takes a note away, or puts a last word in its place. Does nothing once another note is shown. */
export type DismissProgress = (lastWord?: string) => void;

const ID = 'local-register-progress';
const LAST_WORD_MS = 2500;

let current: DismissProgress | undefined;
let hiding: ReturnType<typeof setTimeout> | undefined;

/** Says in a thin strip what goes on in the background, and how far it is. Nothing when it isn't the time for it. */
export function localRegisterProgress(
  note: string,
  done = 0,
  total = 0,
  active = true,
  manualRefresh = false,
): DismissProgress | undefined {
  if ((active && state.route !== 'pos') || (state.posRefreshing && !manualRefresh)) return undefined;
  const goOn = 'Syncing; please wait until finished if possible. You can continue working.';
  const text = active && !manualRefresh ? `${tr(note)} · ${tr(goOn)}` : tr(note);
  const strip = shownStrip();
  $('span', strip)!.textContent = text;
  $('i', strip)!.style.width = `${percent(done, total, active)}%`;

  clearTimeout(hiding);
  const dismiss: DismissProgress = lastWord => {
    if (dismiss !== current) return;
    if (lastWord) localRegisterProgress(lastWord, 0, 0, false);
    else strip.hidden = true;
  };
  current = dismiss;
  if (!active) hiding = setTimeout(dismiss, LAST_WORD_MS);
  return dismiss;
}

export function dismissRegisterProgress(): void {
  current?.();
}

function percent(done: number, total: number, active: boolean): number {
  if (total) return Math.min(100, Math.round((100 * done) / total));
  return active ? 12 : 100;
}

function shownStrip(): HTMLElement {
  let strip = $(`#${ID}`);
  if (!strip) {
    strip = document.createElement('div');
    strip.id = ID;
    strip.setAttribute('role', 'status');
    draw(strip, html`<i></i><span></span>`);
    document.body.append(strip);
  }
  strip.hidden = false;
  return strip;
}
