/** What the customers' screen shows between two bills. */
export type IdleSlide =
  | { kind: 'poster'; url: string; alt: string; seconds: unknown }
  | { kind: 'draft'; title: string; body: string; color: string; seconds: unknown };

/** The outlet's public library as the service gives it. */
export interface PublicLibrary {
  store?: { name?: string; brand_name?: string };
  /** Its address, alone or with a text. */
  logo?: string | { url?: string; alt_text?: string } | null;
  library?: {
    posters?: { url?: unknown; alt_text?: string }[];
    poster_interval_seconds?: unknown;
    draft_enabled?: unknown;
    drafts?: { title?: string; body?: string; color?: unknown }[];
    draft_interval_seconds?: unknown;
  };
}

const MOST_SLIDES = 50;

/**
 * Puts the posters before the drafts and cuts the row at the limit, so 60 posters give 50 slides
 * and leave no room for a draft. Missing data gives an empty row, for which the idle show draws
 * the logo.
 */
export function customerIdleSlides(data: PublicLibrary | null | undefined): IdleSlide[] {
  const library = data?.library ?? {};
  // The whole address has to match: `/public-library-media/7` passes, while
  // `/public-library-media/7/x` or an address with a host is left out.
  const posters = list(library.posters).flatMap(({ url, alt_text }): IdleSlide[] =>
    /^\/public-library-media\/\d+$/.test(String(url))
      ? [{ kind: 'poster', url: String(url), alt: alt_text ?? '', seconds: library.poster_interval_seconds }]
      : [],
  );
  // Only `true` itself switches the drafts on; a 1 does not. Drafts with neither title nor body
  // are dropped.
  const drafts = list(library.draft_enabled === true && library.drafts)
    .filter(({ title, body }) => title || body)
    .map(({ title = '', body = '', color }): IdleSlide => {
      // The color ends up in a style attribute, so nothing but six hex digits after a `#` is let
      // through.
      const known = /^#[0-9a-f]{6}$/i.test(String(color));
      return {
        kind: 'draft',
        title,
        body,
        color: known ? String(color) : '#0969b5',
        seconds: library.draft_interval_seconds,
      };
    });
  return [...posters, ...drafts].slice(0, MOST_SLIDES);
}

/**
 * Turns anything that is no list, such as the `false` of drafts switched off, into an empty one.
 */
function list<Row>(value: Row[] | false | undefined): Row[] {
  return Array.isArray(value) ? value : [];
}
