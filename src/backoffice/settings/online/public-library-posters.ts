/*
 * Shows a store's posters as a grid and sends each upload and deletion to the server straight
 * away, apart from the form's own save. A private list of posters is the state behind the grid: it
 * is read again after each upload, filtered after a deletion, and the grid is then drawn from it.
 * The listeners sit on the host element, so they outlive the redrawing of what is inside.
 */
import { draw, html, type Markup, raw } from '../../../shared/page/html';
import type { PublicLibrary } from '../../../shared/records';
import { ask } from '../../../shared/screen/layer';
import { toast } from '../../../shell/dialogs/notices';
import { $ } from '../../../shell/dom';
import { save } from '../../../shell/request/save';
import { sendChange } from '../../../shell/request/send-change';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';

type Poster = PublicLibrary['posters'][number];

/**
 * The toast in bindPosters and the hint in the settings sheet both spell this number out.
 */
const MOST = 10;
/**
 * In bytes, 3,145,728; a file of exactly this size still passes.
 */
const LARGEST = 3 * 1024 * 1024;

/**
 * Used for the first drawing of the page and for each redraw. The tile for adding disappears once
 * the grid is full.
 */
export function posterGrid(posters: readonly Poster[], mayChange: boolean): Markup {
  const pictures = posters.map(({ id, url, alt_text }, index) => {
    const remove = html`<button type="button" class="button icon-only" data-remove-poster="${id}" aria-label="${tr('Delete screen poster')}">×</button>`;
    return html`<li><img src="${url}" alt="${alt_text || `${tr('Screen poster')} ${index + 1}`}" data-no-translate><b>${index + 1}</b>${raw(mayChange && remove)}</li>`;
  });
  // The accept list only steers the file picker; the size is checked in upload.
  const add = html`<li><label class="add-picture"><input type="file" class="unseen" accept="image/jpeg,image/png" multiple data-add-posters><b aria-hidden="true">＋</b><span>${tr('Add posters')}</span><small>JPG / PNG · ${tr('under 3 MB each')}</small></label></li>`;
  return html`<ul class="poster-grid">${raw(pictures)}${raw(mayChange && posters.length < MOST && add)}</ul>`;
}

/** Posters are stored at once. Only they are drawn anew: slides may have been typed beside them. */
export function bindPosters(
  host: HTMLElement,
  shown: readonly Poster[],
  mayChange: boolean,
  readNow: () => Promise<readonly Poster[]>,
): void {
  // A copy, replaced as a whole after each change, so the caller's array stays untouched.
  let posters = [...shown];
  /** The reply got lost: what is there that wasn't is this one. */
  const arrived = async ({ name }: File) =>
    (await readNow()).find(({ id, alt_text }) => alt_text === name && posters.every(row => row.id !== id));
  const redraw = () => draw(host, posterGrid(posters, mayChange));
  host.addEventListener('change', async ({ target }) => {
    const chooser = target as HTMLInputElement;
    if (!chooser.matches('[data-add-posters]')) return;
    const files = [...(chooser.files ?? [])];
    // Too many files refuse the whole choice rather than part of it: with 8 posters stored,
    // choosing 3 uploads none.
    if (files.length > MOST - posters.length) {
      // Without clearing, choosing the same files again would fire no change event.
      chooser.value = '';
      toast(tr('A maximum of 10 screen posters is allowed.'), 'error');
      return;
    }
    // Stays disabled until the redraw below puts a new input in its place, which happens after a
    // failure too.
    chooser.disabled = true;
    chooser.closest('label')!.setAttribute('aria-busy', 'true');
    try {
      // One at a time: a failure skips the files after it, while those before it stay stored and
      // appear in the redraw.
      for (const file of files) {
        await upload(file, () => arrived(file));
        // The list must be current before the next file, because arrived tells a new poster by an
        // id not yet listed. With two files of the same name, the second could otherwise be
        // mistaken for the first. If this read fails, the old list stays and the loop goes on.
        posters = [...(await readNow().catch(() => posters))];
      }
      if (files.length) toast(tr('Screen poster uploaded.'));
    } catch (failure) {
      toast((failure as Error).message, 'error');
    }
    redraw();
  });
  host.addEventListener('click', async ({ target }) => {
    const button = (target as Element).closest<HTMLButtonElement>('[data-remove-poster]');
    if (!button) return;
    const title = tr('Delete this screen poster?');
    if (!(await ask({ host: $('#modal-root')!, tr, title, yes: tr('Delete'), danger: true }))) return;
    // Prevents a second request while the first is running; a failure enables the button again.
    button.disabled = true;
    // The attribute gives a string, and the strict comparison with poster.id below needs a number.
    const id = Number(button.dataset['removePoster']);
    try {
      await save(`/api/public-library/posters/${id}`, { method: 'DELETE', done: tr('Screen poster deleted.') });
      posters = posters.filter(poster => poster.id !== id);
      redraw();
    } catch (failure) {
      button.disabled = false;
      toast((failure as Error).message, 'error');
    }
  });
}

/**
 * Throws before anything is sent if the file is too large; the caller shows the message as a
 * toast.
 */
async function upload(file: File, arrived: () => Promise<Poster | undefined>): Promise<void> {
  if (file.size > LARGEST) throw new Error(tr('Choose a JPG or PNG image under 3 MB.'));
  const body = new FormData();
  body.set('store_id', String(state.storeId));
  // The file name has to go here unchanged, as arrived looks for it when the reply is lost.
  body.set('alt_text', file.name);
  body.set('image', file);
  await sendChange<object>('/api/public-library/posters', { method: 'POST', body, arrived });
}
