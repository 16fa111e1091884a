import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { runInNewContext } from 'node:vm';
import { esc, type Markup } from '../../src/shared/page/html';
import { HOME_LANGUAGES, pictureIn } from '../../src/site/home-language';
import type { HomeLanguage, homeCopy } from '../../src/site/home-texts';
import { UI_FOLDER } from '../../tools/build/build-package';

export function htmlLanguage(language: HomeLanguage): string {
  return HOME_LANGUAGES[language].html;
}

/** The home page as it ships, in one language: each key of the copy stands on the element that shows its text. */
export function packagedHome(language: HomeLanguage): string {
  const { translations, labels } = packagedCopy();
  const texts: Record<string, string> = { ...translations[language], ...labels[language] };
  const { flag, label } = HOME_LANGUAGES[language];
  return readFileSync(join(UI_FOLDER, 'home.html'), 'utf8')
    .replace(/(<\w[^>]*\sdata-i18n[^>]*>)([^<]*)/g, (_all, tag: string, content: string) => {
      const key = / data-i18n="([^"]+)"/.exec(tag)?.[1];
      return translateAttributes(tag, texts) + (key ? esc(texts[key]) : content);
    })
    .replace(/href="(\/privacy|\/terms|\/login)"/g, `href="$1?lang=${language}"`)
    .replace(/<[^>]* data-i18n-picture[^>]*>/g, tag => pictureIn(language, tag))
    .replace(/(id="language-current-flag" src="[^"]*flag-)gb/, `$1${flag}`)
    .replace(/(id="language-current-label">)EN/, `$1${label}`)
    .replace(/( data-language-choice="en"[^>]*) aria-current="page"/, '$1')
    .replace(` data-language-choice="${language}"`, '$& aria-current="page"');
}

/** The page's own table of texts, which ships as a module for services too. */
function packagedCopy(): typeof homeCopy {
  const module = { exports: {} };
  runInNewContext(readFileSync(join(UI_FOLDER, 'home-copy.js'), 'utf8'), { module });
  return module.exports as typeof homeCopy;
}

function translateAttributes(tag: string, texts: Record<string, string>): string {
  return ['aria-label', 'alt'].reduce((done, name) => {
    const key = new RegExp(` data-i18n-${name}="([^"]+)"`).exec(done)?.[1];
    return key ? done.replace(new RegExp(` ${name}="[^"]*"`), () => ` ${name}="${esc(texts[key])}"`) : done;
  }, tag);
}

/** A part of the home page that other pages show as well. */
export function homePart(language: HomeLanguage, element: 'header' | 'footer' | 'svg'): Markup {
  const found = new RegExp(`<${element} class="site-.*?</${element}>`, 's').exec(packagedHome(language));
  if (!found) throw new Error(`The home page has lost its ${element}.`);
  return found[0] as Markup;
}
