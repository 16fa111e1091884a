/*
 * Draws and runs the editor for the announcement slides inside the public library form. The slides
 * live in the page itself: a stored record becomes one article per slide, and the count, numbers
 * and previews are worked out again from those articles after each change. Reading the form walks
 * the same articles, so their order on screen is the order that gets saved. The markup has to be
 * in the form before the mount function runs, because that looks up its fields and buttons at
 * once.
 */
import { html, type Markup, nodesOf, raw } from '../../../shared/page/html';
import type { DraftSlide, PublicLibrary } from '../../../shared/records';
import { colourField, fieldIn, switchField, textArea, textField } from '../../../shared/screen/fields';
import { toast } from '../../../shell/dialogs/notices';
import { $, $$ } from '../../../shell/dom';
import { tr } from '../../../shell/texts/language';
import { framework } from '../../../subsystems';
import { publicLibraryIntervals } from './public-library-settings';

/**
 * The toast for a full list spells this number out in its text, so the two have to change
 * together.
 */
const MOST = 12;
const COLOUR = '#0f766e';

/** Announcements that take turns with the posters. */
export function draftSection(library: PublicLibrary, mayChange: boolean): Markup {
  const { draft_enabled, draft_interval_seconds, show_queue, drafts } = library;
  // Placed in the markup only for users who may change things, which is why the mount function has
  // to cope with there being no such button.
  const add = html`<button type="button" class="button with-sign" data-add-draft>${raw(framework.signed('+', tr('Add draft slide')))}</button>`;
  return html`<section class="settings-part">
    ${raw(switchField({ name: 'draft_enabled', label: tr('Screen draft'), hint: tr('Create announcement slides that rotate with the uploaded posters.'), on: draft_enabled }))}
    <p class="note" data-drafts-paused>${tr('Draft slides are paused. You can still edit them.')}</p>
    ${raw(publicLibraryIntervals('draft_interval_seconds', draft_interval_seconds, 'Choose how long each draft remains on screen.'))}
    ${raw(switchField({ name: 'show_queue', label: tr('Show live queue and call numbers'), hint: tr('Keep called and waiting numbers up to date.'), on: show_queue }))}
    <div class="part-head"><div><h3>${tr('Draft slides')} <small class="quiet" data-draft-count></small></h3></div>${raw(mayChange && add)}</div>
    <div data-no-drafts>${raw(framework.empty(tr('No draft slides yet'), tr('Add a headline or a short message for your customers.')))}</div>
    <div class="draft-slides">${raw(drafts.map(publicLibraryDraftRow))}</div>
  </section>`;
}

/**
 * Called with a stored slide, or with nothing for a new one; the defaults then fill every field.
 */
function publicLibraryDraftRow(draft: Partial<DraftSlide> = {}): Markup {
  // A new slide needs an id before it is stored, since draftsIn reads it back from data-draft.
  const { id = framework.deliveryRowId('draft'), title = '', body = '', color = '' } = draft;
  // Takes a hash and exactly six hex digits in either case: '#0F766E' stays, while '#fff' and ''
  // become COLOUR.
  const background = /^#[0-9a-f]{6}$/i.test(color) ? color : COLOUR;
  return html`<article class="draft-slide" data-draft="${id}">
    <header><strong data-draft-place></strong><button type="button" class="button icon-only" data-remove-draft aria-label="${tr('Remove draft slide')}">×</button></header>
    <div>
      ${raw(textField({ name: 'title', label: tr('Headline'), value: title, isName: true, placeholder: tr('Example: Welcome to our store'), more: html`maxlength="120"` }))}
      ${raw(textArea({ name: 'body', label: tr('Message'), value: body, isName: true, placeholder: tr('Add a short customer-facing message'), more: html`maxlength="500"` }))}
      ${raw(colourField({ name: 'color', label: tr('Background'), value: background }))}
    </div>
    <figure aria-label="${tr('Live preview')}"><strong data-no-translate></strong><p data-no-translate></p></figure>
  </article>`;
}

/**
 * Trimming turns a value of spaces into '', which the preview and the save both treat as empty.
 * The slide must hold a field of that name, otherwise this throws.
 */
const valueIn = (slide: Element, name: string): string => $<HTMLInputElement>(`[name="${name}"]`, slide)!.value.trim();

/**
 * Returns the slides in page order, blank ones included; libraryIn drops those before saving.
 */
export function draftsIn(form: HTMLElement): DraftSlide[] {
  return $$('.draft-slide', form).map(slide => ({
    id: slide.dataset['draft']!,
    title: valueIn(slide, 'title'),
    body: valueIn(slide, 'body'),
    color: valueIn(slide, 'color'),
  }));
}

/**
 * Listens on the form rather than on each slide, so slides added later work without listeners of
 * their own. Run it once per drawn form, or one click would add two slides.
 */
export function mountPublicLibraryDrafts(form: HTMLFormElement, mayChange: boolean): void {
  // Queried afresh at each call because slides come and go.
  const slides = () => $$('.draft-slide', form);
  const add = $<HTMLButtonElement>('[data-add-draft]', form);
  const preview = (slide: Element) => {
    const box = $('figure', slide)!;
    box.style.background = valueIn(slide, 'color');
    // Set as textContent, so typed angle brackets show as plain characters. An empty field shows a
    // sample text instead.
    $('strong', box)!.textContent = valueIn(slide, 'title') || tr('Headline');
    $('p', box)!.textContent = valueIn(slide, 'body') || tr('Add a short customer-facing message');
  };
  // Brings all that depends on the number or order of slides up to date; call it after adding or
  // removing one.
  const refresh = () => {
    const count = slides().length;
    $('[data-drafts-paused]', form)!.hidden = fieldIn(form, 'draft_enabled').checked;
    $('[data-no-drafts]', form)!.hidden = count > 0;
    $('[data-draft-count]', form)!.textContent = `${count} / ${MOST}`;
    if (add) add.disabled = !mayChange || count >= MOST;
    slides().forEach((slide, index) => {
      $('[data-draft-place]', slide)!.textContent = `${tr('Slide')} ${index + 1}`;
      preview(slide);
    });
  };
  add?.addEventListener('click', () => {
    // The button is already disabled at the limit; this check holds the limit even if the button's
    // state was changed elsewhere.
    if (slides().length >= MOST) {
      toast(tr('A maximum of 12 draft slides is allowed.'), 'error');
      return;
    }
    $('.draft-slides', form)!.append(nodesOf(publicLibraryDraftRow()));
    refresh();
    $<HTMLInputElement>('[name="title"]', slides().at(-1)!)!.focus();
  });
  form.addEventListener('click', ({ target }) => {
    // Undefined for a click that isn't on a remove button, as this listener hears every click in
    // the form.
    const slide = (target as Element).closest('[data-remove-draft]')?.closest<HTMLElement>('.draft-slide');
    if (!slide || !mayChange) return;
    // Taken before the removal, so that the same index afterwards points at the slide that moved
    // up. With three slides, removing index 1 focuses the former third; removing index 2 finds
    // nothing there and falls back to the new last one. With none left, focus goes to the add
    // button.
    const place = slides().indexOf(slide);
    slide.remove();
    refresh();
    const next = slides()[place] ?? slides().at(-1);
    (next ? $<HTMLInputElement>('[name="title"]', next) : add)?.focus();
  });
  // Typing changes neither count nor order, so redrawing this one preview is enough.
  form.addEventListener('input', ({ target }) => {
    const slide = (target as Element).closest('.draft-slide');
    if (slide) preview(slide);
  });
  fieldIn(form, 'draft_enabled').addEventListener('change', refresh);
  // Fills in the numbers, count and previews that the markup leaves blank.
  refresh();
}
