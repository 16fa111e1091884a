/*
 * Makes the carousel's slides from an outlet's library, and the markup of each. Posters come
 * first, then announcements, and a welcome stands in when there are neither. Whether a slide has a
 * url decides if it is drawn as a picture or as text.
 */
import { html, type Markup, raw } from '../../shared/page/html';
import type { PublicLibrary } from '../../shared/records';
import { screenText as t } from '../../shared/texts/public-screen-texts';

export interface Slide {
  /** Stays the same while the outlet changes what is around it. */
  key: string;
  seconds: number | undefined;
  url?: string;
  /** What a picture shows, or the title of an announcement. */
  title: string;
  body?: string | undefined;
  color?: string | undefined;
}

const WELCOME_COLOR = '#0969b5';

export function slidesOf(library: PublicLibrary, outlet: string): Slide[] {
  const posters = library.posters.map(({ id, url, alt_text }) => ({
    key: `poster-${id}`,
    seconds: library.poster_interval_seconds,
    url,
    title: alt_text || t('Screen poster'),
  }));
  // Drafts may be present while they are switched off; they are left out then.
  const drafts = library.draft_enabled ? library.drafts : [];
  const announcements = drafts.map(({ id, title, body, color }) => ({
    key: `draft-${id}`,
    seconds: library.draft_interval_seconds,
    title,
    body,
    color,
  }));
  const slides: Slide[] = [...posters, ...announcements];
  // Never empty, which the carousel relies on.
  return slides.length ? slides : [welcome(outlet)];
}

function welcome(outlet: string): Slide {
  return {
    key: 'welcome',
    seconds: 10,
    title: t('Welcome to {outlet}', outlet),
    body: t('Please watch this screen for announcements and queue numbers.'),
    color: WELCOME_COLOR,
  };
}

export function slideMarkup({ url, title, body, color }: Slide): Markup {
  if (url !== undefined) return html`<img class="slide" src="${url}" alt="${title}">`;
  // Only # and six hex digits reach the style attribute; #fff, a colour name or nothing at all
  // gives the welcome colour.
  const ground = /^#[\da-f]{6}$/i.test(color ?? '') ? color! : WELCOME_COLOR;
  const text = body && html`<p>${body}</p>`;
  return html`<div class="slide announcement" style="--slide:${ground}"><small>${t('Public Library')}</small><h2>${title}</h2>${raw(text)}</div>`;
}
