/*
 * Puts the guides and service pages into one table by address and renders any of them in the same
 * layout: heading, parts, and an aside with the home page's own texts. The support address becomes
 * a mail link wherever a part's text names it.
 */
import { html, type Markup, raw } from '../../../src/shared/page/html';
import { SUPPORT_ADDRESS } from '../../../src/shared/support-address';
import { type HomeLanguage, homeCopy } from '../../../src/site/home-texts';
import { sitePage } from '../site-page';
import type { PlainPage } from './plain-text';
import { PRODUCT_GUIDES } from './product-guides';
import { SERVICE_PAGES } from './service-pages';

/** Pages that the home page links to and that only say something. */
export const PLAIN_PAGES: Record<string, PlainPage> = { ...PRODUCT_GUIDES, ...SERVICE_PAGES };

/**
 * The path must be a key of PLAIN_PAGES, as the "!" checks nothing when running; the site's routes
 * are made from those keys.
 */
export function plainPage(path: string, language: HomeLanguage): Markup {
  const { title, lead, parts } = PLAIN_PAGES[path]![language];
  const texts = homeCopy.translations[language];
  const main = html`<header class="guide-hero"><div class="wide">
      <h1>${title}</h1>
      <p class="intro">${lead}</p>
    </div></header>
    <div class="guide-layout wide">
      <div>${raw(parts.map(([heading, text]) => html`<section><h2>${heading}</h2><p>${raw(withMailLink(text))}</p></section>`))}</div>
      <aside class="guide-aside">
        <h3>${texts['final.title']}</h3>
        <p>${texts['final.body']}</p>
        <a class="button primary" href="/signup">${texts['hero.cta']}</a>
        <a class="button" href="mailto:${SUPPORT_ADDRESS}">${texts['nav.talk']}</a>
      </aside>
    </div>`;
  return sitePage({ language, path, title, description: lead, main });
}

function withMailLink(text: string): Markup {
  const [before = '', after] = text.split(SUPPORT_ADDRESS);
  // Compared with undefined because a text that ends with the address leaves an empty string after
  // it, and still needs its link.
  if (after === undefined) return html`${text}`;
  return html`${before}<a href="mailto:${SUPPORT_ADDRESS}">${SUPPORT_ADDRESS}</a>${after}`;
}
