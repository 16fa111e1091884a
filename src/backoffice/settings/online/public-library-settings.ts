/*
 * Draws the public library page for one store and saves its form. The record is read and drawn as
 * a sheet, and then the slides, the posters, the saver and the copy button are bound to the form
 * that is now in the page. Posters go to the server through requests of their own; everything else
 * is collected from the form and sent in one request, after which the page is rendered anew.
 */
import { draw, html, type Markup, raw } from '../../../shared/page/html';
import type { PublicLibrary } from '../../../shared/records';
import type { ReplyTo, SentTo } from '../../../shared/requests/service';
import { documentSaver } from '../../../shared/screen/document-saver';
import { choiceField, fieldIn } from '../../../shared/screen/fields';
import { bindFormSheet, sheetIsSaved } from '../../../shared/screen/form-sheet';
import { toast } from '../../../shell/dialogs/notices';
import { $ } from '../../../shell/dom';
import { notePage } from '../../../shell/late-replies';
import { can } from '../../../shell/permissions';
import { api } from '../../../shell/request/request';
import { save } from '../../../shell/request/save';
import { services } from '../../../shell/services';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { framework } from '../../../subsystems';
import { draftSection, draftsIn, mountPublicLibraryDrafts } from './public-library-drafts';
import { bindPosters, posterGrid } from './public-library-posters';

/** What the screens beside the register and above the queue show. */
export async function renderPublicLibrary(force = false): Promise<void> {
  // Noted before the first wait, so that isHere can tell afterwards whether the user has moved on.
  const isHere = notePage();
  // Held for the life of this page, so later reads and the save concern the store that was drawn,
  // even if state changes meanwhile.
  const { storeId } = state;
  const readLibrary = async (isNew: boolean) => {
    // A fresh read carries the current time, which makes its address unique and keeps an earlier
    // cached reply from answering it. An ordinary read leaves the value empty and so repeats the
    // same address.
    const query = new URLSearchParams({ store_id: String(storeId), _: isNew ? String(Date.now()) : '' });
    const { data } = await api<ReplyTo<'GET /api/public-library'>>(`/api/public-library?${query}`);
    // What others have changed of them goes back as it was read.
    return { ...data, drafts: data.drafts.map(({ id, title, body, color }) => ({ id, title, body, color })) };
  };
  const library = await readLibrary(force);
  // Drawing now would overwrite the page the user has since opened.
  if (!isHere()) return;
  const mayChange = can('settings', 'update');
  // A full address stays as it is; a bare path is completed with this page's own origin, which the
  // copied link needs to work elsewhere.
  const address = new URL(library.public_url || library.public_path || '/', location.href).href;
  const open = html`<a class="button" href="${address}" target="_blank" rel="noopener noreferrer">${raw(framework.signed('▣', tr('Open public screen')))}</a>`;
  const host = $('#main-content')!;
  draw(host, html`${raw(framework.classicHead('public-library', open))}${raw(sheet(library, address, mayChange))}`);
  const form = $<HTMLFormElement>('form', host)!;
  // Needs the drawn form, as do the bindings after it.
  mountPublicLibraryDrafts(form, mayChange);
  bindPosters($('[data-posters]', form)!, library.posters, mayChange, async () => (await readLibrary(true)).posters);
  const saver = documentSaver(form, {
    stored: library,
    read: libraryIn,
    readNow: () => readLibrary(true),
    // This parameter hides the outer library: what is sent is what the saver hands over, not the
    // record read at the start.
    async write(library) {
      const fields: SentTo<'PUT /api/public-library'> = { store_id: storeId, ...library };
      await save('/api/public-library', { method: 'PUT', fields, done: tr('Public library saved.') });
      // Reached only when the save succeeded; if it throws, the form stays in place with what was
      // typed.
      sheetIsSaved(form);
      await framework.renderClassic(true);
    },
  });
  bindFormSheet(services, form, mayChange, saver);
  const copy = $<HTMLButtonElement>('[data-copy-link]', form)!;
  // Copying changes no data, so users who may not edit can do it too. This follows bindFormSheet,
  // which is told mayChange, so that the button ends up enabled either way.
  copy.disabled = false;
  copy.addEventListener('click', () => {
    // The second function handles a failed copy by pointing to the read-only field, where the link
    // can be selected by hand.
    framework.copyValue(address).then(
      () => toast(tr('Public screen link copied.')),
      () => toast(tr('Copy the link from the field.'), 'error'),
    );
  });
}

/**
 * The poster grid sits inside the form, but in a container of its own that bindPosters can redraw
 * without touching the fields around it.
 */
function sheet(library: PublicLibrary, address: string, mayChange: boolean): Markup {
  return html`<form class="card settings-sheet wide" novalidate>
    <section class="settings-part">
      <div><h2>${tr('Screen poster')}</h2><p class="quiet">${tr('Once saved, content is displayed on the secondary cashier screen and queue monitor.')}</p></div>
      <div class="link-line"><span class="field"><input readonly value="${address}" aria-label="${tr('Public screen link')}" data-no-translate></span><button type="button" class="button" data-copy-link>${tr('Copy link')}</button></div>
      ${raw(publicLibraryIntervals('poster_interval_seconds', library.poster_interval_seconds, 'Choose how long each poster remains on screen.'))}
      <div data-posters>${raw(posterGrid(library.posters, mayChange))}</div>
      <p class="quiet">${tr('Recommended resolution: 1200 × 1000 pixels. Up to 10 posters are supported.')}</p>
    </section>
    ${raw(draftSection(library, mayChange))}
    <footer><p class="quiet">${tr('Changes are stored per outlet.')}</p><button type="submit" class="button primary">${tr('Save public library')}</button></footer>
  </form>`;
}

/**
 * Shared by posters and slides. Pass the hint untranslated, since it is translated here. The
 * slides' module imports this one and is imported by it; that works because neither calls the
 * other while loading, only when a page is drawn.
 */
export function publicLibraryIntervals(name: string, value: number, about: string): Markup {
  const choices = [5, 10, 15, 30].map(seconds => ({ value: seconds, label: `${seconds}s` }));
  return choiceField({ name, label: tr('Carousel interval time'), value, hint: tr(about) }, choices);
}

/**
 * Leaves out posters, which have their own requests. A slide with neither headline nor message is
 * dropped, even if a colour was picked for it.
 */
function libraryIn(form: HTMLFormElement): Omit<PublicLibrary, 'posters'> {
  // The choices are radio buttons sharing one name, so the list's value is that of the checked
  // one, as a string: '10' becomes 10.
  const seconds = (name: string) => Number((form.elements.namedItem(name) as RadioNodeList).value);
  return {
    poster_interval_seconds: seconds('poster_interval_seconds'),
    draft_enabled: fieldIn(form, 'draft_enabled').checked,
    draft_interval_seconds: seconds('draft_interval_seconds'),
    show_queue: fieldIn(form, 'show_queue').checked,
    drafts: draftsIn(form).filter(({ title, body }) => title || body),
  };
}
