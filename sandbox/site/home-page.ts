/*
 * Serves the home page in each language from one packaged page. The English address first
 * redirects whoever chose another language in the query or cookie. Otherwise homeIn fills the
 * packaged page's markers by replacement, with a strip offering the browser's language where that
 * differs.
 */
import type { Context } from 'hono';
import { html, type Markup } from '../../src/shared/page/html';
import { type HomeLanguage, homeCopy } from '../../src/site/home-texts';
import type { RequestContext } from '../service/service';
import { browserLanguage, chosenLanguage, keepLanguage } from './language';
import { htmlLanguage, packagedHome } from './packaged-home';

/** "/" is the English page, for whoever has chosen no other language. */
export function homePage(c: Context<RequestContext>): Response {
  const language = chosenLanguage(c) ?? 'en';
  if (language !== 'en') {
    const { search, searchParams } = new URL(c.req.url);
    // The choice survives this, as publicSite has already put it in the cookie. "?lang=id&a=1"
    // goes on as "?a=1", and "?lang=id" as no query.
    searchParams.delete('lang');
    return c.redirect(homeCopy.paths[language] + (search && searchParams.size ? `?${searchParams}` : ''));
  }
  // "fr, id;q=0.8" offers id, since fr isn't spoken here; "en, id" offers nothing, as the first
  // known language counts.
  const other = chosenLanguage(c) ? undefined : browserLanguage(c);
  return homeIn(c, 'en', other && other !== 'en' ? suggestion(other) : undefined);
}

/** "/id" and "/zh". Who opens one has chosen it for the other pages too. */
export function homePageIn(language: HomeLanguage) {
  return (c: Context<RequestContext>): Response => homeIn(c, language);
}

function homeIn(c: Context<RequestContext>, language: HomeLanguage, strip?: Markup): Response {
  const { translations, paths } = homeCopy;
  // English by default is no choice: without a cookie, the next visit can offer a language again.
  if (chosenLanguage(c) || language !== 'en') keepLanguage(c, language);
  const links = Object.entries(paths).map(
    ([code, path]) => html`<link rel="alternate" hreflang="${htmlLanguage(code as HomeLanguage)}" href="${path}">`,
  );
  // Texts go in through functions, because replace would give "$&" in a plain string a special
  // meaning.
  const page = packagedHome(language)
    .replace(/<!-- marketing-static-fallback -->.*<!-- \/marketing-static-fallback -->/s, '')
    .replace(
      '<html lang="en"',
      `<html lang="${htmlLanguage(language)}" data-home-ssr="1" data-home-locale="${language}"`,
    )
    .replace(/<title>[^<]*/, () => html`<title>${translations[language]['meta.title']}` as string)
    .replace(/(<meta name="description" content=")[^"]*/, (_all, start: string) => {
      return start + html`${translations[language]['meta.description']}`;
    })
    .replace('<!-- marketing-seo-head -->', `<link rel="canonical" href="${paths[language]}">${links.join('')}`)
    .replace('<!-- home-language-suggestion -->', () => strip ?? '');
  // The answer at "/" depends on cookie and Accept-Language, so a stored copy must be checked
  // again before use.
  c.header('Cache-Control', 'no-cache');
  return c.html(page) as Response;
}

function suggestion(language: HomeLanguage): Markup {
  const offer = {
    en: 'Read this page in English',
    id: 'Baca halaman ini dalam bahasa Indonesia',
    zh: '阅读本页中文版',
  };
  return html`<div class="home-locale-suggestion"><p><a href="${homeCopy.paths[language]}" lang="${htmlLanguage(language)}" data-home-language="${language}">${offer[language]}</a></p></div>`;
}
