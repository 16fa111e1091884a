import type { Context } from 'hono';
import { getCookie } from 'hono/cookie';
import { type HomeLanguage, homeCopy } from '../../src/site/home-copy';

/** What the home page's script writes when somebody chooses a language. */
export const LANGUAGE_COOKIE = 'kuvo-home-language';

function known(code: string | undefined): HomeLanguage | undefined {
  return code && Object.hasOwn(homeCopy.paths, code) ? (code as HomeLanguage) : undefined;
}

/** What the visitor asked for, now or earlier. */
export function chosenLanguage(c: Context): HomeLanguage | undefined {
  return known(c.req.query('lang')) ?? known(getCookie(c, LANGUAGE_COOKIE));
}

/** The language of a public page that has one address for all. */
export function siteLanguage(c: Context): HomeLanguage {
  return chosenLanguage(c) ?? 'en';
}

/** The first of a browser's languages that the site speaks. */
export function browserLanguage(c: Context): HomeLanguage | undefined {
  const codes = (c.req.header('Accept-Language') ?? '').split(',').map(part => part.trim().slice(0, 2).toLowerCase());
  return codes.map(known).find(Boolean);
}
