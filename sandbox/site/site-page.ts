import { html, type Markup, raw } from '../../src/shared/page/html';
import { type HomeLanguage, homeCopy } from '../../src/site/home-texts';
import { homePart, htmlLanguage } from './packaged-home';

export interface SitePage {
  language: HomeLanguage;
  /** The page's own address, where its other languages stand too. */
  path: string;
  title: string;
  description?: string;
  /** What stands between the header and the footer. */
  main: Markup;
  /** Names of the package's style sheets and scripts, beside those that every public page has. */
  styles?: string[];
  scripts?: string[];
  /** Further attributes of the root element. */
  root?: Record<string, string>;
}

const POLICY = "default-src 'self'; img-src 'self' data: blob:; style-src 'self' 'unsafe-inline'; script-src 'self'";

/** A public page with the home page's header and footer. It can be read, and its language changed, without scripts. */
export function sitePage(page: SitePage): Markup {
  const { language, path, title, description = title, main, styles = [], scripts = [], root = {} } = page;
  const attributes = Object.entries(root).map(([name, value]) => html` ${name}="${value}"`);
  return html`<!doctype html>
<html lang="${htmlLanguage(language)}"${raw(attributes)}>
  <head>
    <meta charset="utf-8">
    <meta http-equiv="Content-Security-Policy" content="${POLICY}">
    <meta name="viewport" content="width=device-width,initial-scale=1">
    <title>${title} · Kuvo POS</title>
    <meta name="description" content="${description}">
    <link rel="icon" type="image/svg+xml" href="/assets/logo.svg">
    <link rel="preload" as="font" type="font/ttf" href="/fonts/Roboto-Variable.ttf" crossorigin>
    ${raw(['base', 'site', ...styles].map(name => html`<link rel="stylesheet" href="/${name}.css">`))}
    ${raw((scripts.length ? ['web-view-compat', ...scripts] : []).map(name => html`<script defer src="/${name}.js"></script>`))}
  </head>
  <body class="site">
    <a class="skip" href="#main">${homeCopy.translations[language].skip}</a>
    ${raw(homePart(language, 'svg'))}
    ${raw(header(language, path))}
    <main id="main">${raw(main)}</main>
    ${raw(awayFromHome(homePart(language, 'footer')))}
  </body>
</html>`;
}

/** The home page's own, without what only its script can do: the menu of narrow windows opens by itself. */
function header(language: HomeLanguage, path: string): Markup {
  return awayFromHome(homePart(language, 'header'))
    .replace(
      /<button[^>]* id="menu-toggle"[^>]*( aria-label="[^"]*")[^>]*>(.*?)<\/button>/s,
      '<details id="menu-toggle"><summary class="button icon-only"$1>$2</summary></details>',
    )
    .replace(/<select.*?<\/select>/s, '')
    .replaceAll(' aria-haspopup="dialog"', '')
    .replaceAll('href="/?lang=', `href="${path}?lang=`) as Markup;
}

/** Links within the home page lead back to it. */
function awayFromHome(part: Markup): Markup {
  return part.replaceAll('href="#', 'href="/#').replaceAll('<use href="/#', '<use href="#') as Markup;
}
