/*
 * Shows the home page in one of three languages and remembers the choice. The value of
 * #language-select is the shared state: homeText looks texts up by it, so applyLanguage sets it
 * before it translates anything. A click in the picker becomes a change event of that select,
 * which leads to changeLanguage. From there the page is either translated in place or, where
 * data-home-ssr is 1, left for the page of the other language.
 */
import { homeTextIn } from '../shared/site/home-label';
import { tellSiteLanguage } from '../shared/site/language-cookie';
import { SUPPORT_ADDRESS } from '../shared/support-address';
import type { HomeKey, HomeLanguage } from './home-texts';
import type { ContactMessages } from './home-texts-en';

/**
 * The same key is read by startingLanguage and written by store.
 */
const STORED_LANGUAGE = 'nalvo-home-language';

/** What a page says of its language: to the browser, and beside the flag. */
export const HOME_LANGUAGES: Record<HomeLanguage, { html: string; flag: string; label: string }> = {
  en: { html: 'en', flag: 'gb', label: 'EN' },
  id: { html: 'id', flag: 'id', label: 'ID' },
  zh: { html: 'zh-Hans', flag: 'cn', label: '中文' },
};

/**
 * Object.hasOwn keeps inherited names such as "toString" from passing as a language; null and an
 * empty code fail before it.
 */
const isKnown = (code: string | null | undefined): code is HomeLanguage =>
  !!code && Object.hasOwn(HOME_LANGUAGES, code);

function languageSelect(): HTMLSelectElement {
  return document.querySelector<HTMLSelectElement>('#language-select')!;
}

/** A text in the language that the page shows. */
export function homeText(key: HomeKey): string | undefined {
  return homeTextIn(languageSelect().value, key);
}

/** Shows a text where the next language finds it too. */
export function showText(element: Element, key: HomeKey): void {
  element.setAttribute('data-i18n', key);
  const text = homeText(key);
  // Without a text, the element keeps what it shows.
  if (text) element.textContent = text;
}

/** A page of the service has its language; the packaged one takes what the visitor chose before. */
export function startingLanguage(): string {
  const { homeLocale = '', homeSsr } = document.documentElement.dataset;
  if (homeSsr === '1') return homeLocale || 'en';
  try {
    // Reading can throw where the browser blocks storage. The stored value is returned unchecked,
    // because applyLanguage turns an unknown code into English.
    return localStorage.getItem(STORED_LANGUAGE) || 'en';
  } catch {
    return homeLocale || 'en';
  }
}

export function applyLanguage(code: string): void {
  const language = isKnown(code) ? code : 'en';
  const { html, flag, label } = HOME_LANGUAGES[language];
  // From here on homeText answers in the new language. The title, the marked texts and the mail
  // links below all depend on this coming first.
  languageSelect().value = language;
  document.documentElement.lang = html;
  document.title = homeText('meta.title') ?? document.title;
  document.querySelector('meta[name="description"]')?.setAttribute('content', homeText('meta.description') ?? '');
  // The empty name stands for the text itself, marked data-i18n; the other two are marked
  // data-i18n-aria-label and data-i18n-alt.
  for (const attribute of ['', 'aria-label', 'alt']) translate(attribute);
  for (const picture of document.querySelectorAll('img[data-i18n-picture]')) showPicture(picture, language);
  for (const link of document.querySelectorAll<HTMLAnchorElement>('[data-wa-topic]')) link.href = mailLink(link);

  document.querySelector('#language-current-flag')?.setAttribute('src', `/marketing-assets/flag-${flag}.svg`);
  document.querySelector('#language-current-label')!.textContent = label;
  for (const option of document.querySelectorAll('[data-language-choice]')) {
    // The mark has to leave the option that had it before, or two languages would count as
    // current.
    if (option.getAttribute('data-language-choice') === language) option.setAttribute('aria-current', 'page');
    else option.removeAttribute('aria-current');
  }
  globalThis.NalvoHomeFaq?.setLanguage(language);
  // Goes to local storage alone, since this also runs at the start. The cookie is written when the
  // visitor makes a choice, in rememberLanguage.
  store(language);
}

/** An element's text, or one of its attributes. */
function translate(attribute: string): void {
  const mark = ['data-i18n', attribute].filter(Boolean).join('-');
  for (const element of document.querySelectorAll(`[${mark}]`)) {
    const text = homeText(element.getAttribute(mark) as HomeKey);
    if (!text) continue;
    if (attribute) element.setAttribute(attribute, text);
    // Where a service wrote the page, the text stands there already, and nothing is laid out again.
    else if (element.textContent !== text) element.textContent = text;
  }
}

/** Pictures of the program stand in a folder for each language but English. */
const PICTURES = /(\/marketing-assets\/)(id\/|zh\/)?([\w/-]+\.webp)(\?v=\w+)?/g;

/**
 * Works on a single address as well as on a whole srcset, since the pattern matches every picture
 * in it. For "zh", /marketing-assets/program/change.webp becomes
 * /marketing-assets/zh/program/change.webp; for "en", the folder is taken out again. An address
 * that is already in the right folder stays whole, with its ?v= part; a changed one loses that
 * part.
 */
export function pictureIn(language: HomeLanguage, addresses: string): string {
  const folder = language === 'en' ? '' : `${language}/`;
  return addresses.replace(PICTURES, (all, start, now = '', name) => (now === folder ? all : start + folder + name));
}

function showPicture(picture: Element, language: HomeLanguage): void {
  for (const attribute of ['srcset', 'src']) {
    const addresses = picture.getAttribute(attribute) ?? '';
    const own = pictureIn(language, addresses);
    // Setting src makes the browser load the picture anew even if the address is the same, so
    // equal addresses are not written. An absent attribute reads as empty and is not created.
    if (own !== addresses) picture.setAttribute(attribute, own);
  }
}

/**
 * Takes the message of the link's topic, then the general one, then an empty body. The encoding
 * keeps an ampersand or a line break in the message from cutting the body short.
 */
function mailLink(link: HTMLElement): string {
  const language = languageSelect().value as HomeLanguage;
  const messages: Partial<ContactMessages> = globalThis.NalvoHomeCopy?.whatsappMessages[language] ?? {};
  const message = messages[link.dataset.waTopic as keyof ContactMessages] ?? messages.general ?? '';
  return `mailto:${SUPPORT_ADDRESS}?subject=Kuvo%20POS&body=${encodeURIComponent(message)}`;
}

function store(language: HomeLanguage): void {
  try {
    localStorage.setItem(STORED_LANGUAGE, language);
  } catch {
    // The cookie still tells the service.
  }
}

/**
 * For choices of the visitor: the page itself reads the local entry next time, and a service can
 * read the cookie.
 */
function rememberLanguage(language: HomeLanguage): void {
  store(language);
  tellSiteLanguage(language);
}

export function bindLanguages(): void {
  const select = languageSelect();
  select.addEventListener('change', () => changeLanguage(isKnown(select.value) ? select.value : 'en'));
  // One listener serves every link with data-home-language. The click is not held back, so the
  // browser follows the link as usual, with the language already remembered.
  document.addEventListener('click', event => {
    const link = (event.target as Element).closest<HTMLElement>('[data-home-language]');
    if (isKnown(link?.dataset.homeLanguage)) rememberLanguage(link.dataset.homeLanguage);
  });
  bindPicker(select);
}

function changeLanguage(language: HomeLanguage): void {
  rememberLanguage(language);
  // A page that a service wrote is not translated in place; its other language has an address of
  // its own.
  if (document.documentElement.dataset.homeSsr !== '1') {
    applyLanguage(language);
    return;
  }
  const page = new URL(globalThis.NalvoHomeCopy?.paths[language] ?? '/', location.origin);
  // English has the bare "/" as its path, so the choice is spelled out in the address. From
  // /id#faq, English leads to /?lang=en#faq.
  if (language === 'en') page.searchParams.set('lang', 'en');
  page.hash = location.hash;
  location.assign(page.href);
}

function bindPicker(select: HTMLSelectElement): void {
  const picker = document.querySelector<HTMLDetailsElement>('#language-picker')!;
  const summary = picker.querySelector('summary')!;
  const options = [...picker.querySelectorAll<HTMLElement>('[data-language-choice]')];

  for (const option of options) {
    option.addEventListener('click', event => {
      if (!isPlainClick(event)) return;
      event.preventDefault();
      picker.open = false;
      select.value = option.dataset.languageChoice!;
      // A value set by code fires no change event, so it is sent by hand to reach the listener in
      // bindLanguages.
      select.dispatchEvent(new Event('change', { bubbles: true }));
    });
  }

  picker.addEventListener('keydown', event => {
    // This is -1 while the focus is on the summary: then ArrowDown goes to the first option and
    // ArrowUp to the last. With three options, ArrowDown on index 2 wraps to 0.
    const at = options.indexOf(document.activeElement as HTMLElement);
    const last = options.length - 1;
    // Home and End join while the picker is open. While it is closed, they keep their usual effect
    // on the page.
    const targets: Record<string, number> = {
      ArrowDown: at === last ? 0 : at + 1,
      ArrowUp: at <= 0 ? last : at - 1,
      ...(picker.open && { Home: 0, End: last }),
    };
    const target = targets[event.key];
    if (event.key === 'Escape') {
      picker.open = false;
      summary.focus();
    } else if (target === undefined) return;
    else {
      // Opened before the focus moves, because what a closed details element hides cannot take the
      // focus.
      picker.open = true;
      options[target]!.focus();
    }
    // Reached for handled keys alone; without it, the arrows would scroll the page too.
    event.preventDefault();
  });

  // Bound to presses and to focus alike, so that leaving with the Tab key closes the picker as
  // well.
  const closeFromOutside = (event: Event) => {
    if (picker.open && !picker.contains(event.target as Node)) picker.open = false;
  };
  document.addEventListener('pointerdown', closeFromOutside);
  document.addEventListener('focusin', closeFromOutside);
}

/** Others open the link elsewhere, as everywhere in the browser. */
export function isPlainClick(event: MouseEvent): boolean {
  // A link that is followed with the Enter key also reports button 0, and counts as plain.
  return event.button === 0 && !event.ctrlKey && !event.metaKey && !event.shiftKey && !event.altKey;
}
