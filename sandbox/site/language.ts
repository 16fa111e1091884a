import type { Context } from 'hono';
import { getCookie, setCookie } from 'hono/cookie';
import { type HomeLanguage, homeCopy } from '../../src/site/home-texts';

/** What the public pages' scripts write when somebody chooses a language. */
const LANGUAGE_COOKIE = 'kuvo-home-language';

function known(code: string | undefined): HomeLanguage | undefined {
  return code && Object.hasOwn(homeCopy.paths, code) ? (code as HomeLanguage) : undefined;
}

/** What the visitor asked for, now or earlier. */
export function chosenLanguage(c: Context): HomeLanguage | undefined {
  return known(c.req.query('lang')) ?? known(getCookie(c, LANGUAGE_COOKIE));
}

/** What an address asks for holds on the other public pages too. */
export function keepLanguage(c: Context, language = known(c.req.query('lang'))): void {
  if (language) setCookie(c, LANGUAGE_COOKIE, language, { path: '/', maxAge: 31_536_000, sameSite: 'Lax' });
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
