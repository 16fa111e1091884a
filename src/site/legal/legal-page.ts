/*
 * Fills the static legal page in the browser with one of two documents, in one of three languages.
 * start() reads the address once into a Visit, attaches the listeners and calls render(), which a
 * change of language calls again with the same Visit. From there heading() and body() build the
 * markup for the document, while the labels around it are set by element id. The language comes
 * from the address, then from storage, then falls back to English, and each render stores what it
 * used.
 */
import { draw, html, type Markup, raw } from '../../shared/page/html';
import { tellSiteLanguage } from '../../shared/site/language-cookie';
import { SUPPORT_ADDRESS } from '../../shared/support-address';
import type { LegalDocument, LegalLanguage, LegalSection } from './legal-document';
import { privacy } from './legal-privacy';
import { terms } from './legal-terms';
import { shared } from './legal-texts';

type PolicyType = 'privacy' | 'terms';

/** What the page's address says, once and for all. */
interface Visit {
  policyType: PolicyType;
  /** The outlet that the visitor came from. */
  store: string;
  /** Its merchant's name. */
  operator: string;
}

/**
 * One date and one version stand on both documents, so changing either changes both.
 */
const EFFECTIVE_DATE = '2026-09-04';
const VERSION = '1.0';
const LANGUAGE_KEY = 'nalvo-home-language';
/**
 * Counted in UTF-16 units, after trimming.
 */
const LONGEST = 120;
const policies: Record<PolicyType, LegalDocument> = { privacy, terms };
/**
 * Object.keys gives plain strings, hence the cast. Each of these names is also part of an element
 * id, a link's data attribute and a path.
 */
const TYPES = Object.keys(policies) as PolicyType[];

/**
 * To be called once per page load, when the markup is there: a second call would add a second set
 * of listeners.
 */
export function start(): void {
  const query = new URLSearchParams(location.search);
  const visit: Visit = {
    policyType: location.pathname === '/terms' ? 'terms' : 'privacy',
    store: shortened(query.get('store')),
    operator: shortened(query.get('operator')),
  };
  // Encoding keeps the outlet a single part of the path: 'a/b' becomes '/menu/a%2Fb'. The target
  // doesn't depend on the language, so it is set here, and only its label in render().
  element<HTMLAnchorElement>('return-store').href = visit.store ? `/menu/${encodeURIComponent(visit.store)}` : '/';
  element('legal-year').textContent = String(new Date().getFullYear());
  element('legal-language').addEventListener('change', event => {
    const language = known((event.target as HTMLSelectElement).value) ?? 'en';
    // Starting from the current address keeps the other parameters and the fragment. Setting one
    // parameter writes the whole query anew, so '%20' turns into '+'.
    const address = new URL(location.href);
    address.searchParams.set('lang', language);
    // Replaces the entry in the history, so that the back button doesn't step through languages.
    history.replaceState(history.state, '', address);
    render(language, visit);
  });
  element('print-policy').addEventListener('click', () => print());
  render(preferredLanguage(query), visit);
}

/**
 * The cast hides a null: an id that the page lacks shows up as a TypeError where the result is
 * first used.
 */
function element<T extends HTMLElement>(id: string): T {
  return document.getElementById(id) as T;
}

/** A sign of two halves that is cut in the middle could not stand in an address. */
function shortened(value: string | null): string {
  // A missing parameter and one of blanks both end as '', which the callers take as not given. The
  // last step matters because encodeURIComponent throws on half of a surrogate pair, which would
  // stop start() before anything is drawn.
  return (value ?? '')
    .trim()
    .slice(0, LONGEST)
    .replace(/[\uD800-\uDBFF]$/, '');
}

function preferredLanguage(query: URLSearchParams): LegalLanguage {
  // With '?lang=fr' and 'id' in storage this gives 'id': an unknown code counts as none and
  // doesn't end the search.
  return known(query.get('lang')) ?? known(storedLanguage()) ?? 'en';
}

function known(code: string | null): LegalLanguage | undefined {
  // Own keys only, so that a code such as 'toString', which every object inherits, isn't taken for
  // a language.
  return code !== null && Object.hasOwn(shared, code) ? (code as LegalLanguage) : undefined;
}

function storedLanguage(): string | null {
  // Merely reaching for localStorage can throw where the browser blocks storage; the page then
  // goes on as if nothing were stored.
  try {
    return localStorage.getItem(LANGUAGE_KEY);
  } catch {
    return null;
  }
}

function keepLanguage(language: LegalLanguage): void {
  try {
    localStorage.setItem(LANGUAGE_KEY, language);
  } catch {}
  // Outside the try, so that it also runs when storage has failed.
  tellSiteLanguage(language);
}

/**
 * Can run any number of times, as it overwrites what it sets and adds no listeners. The document
 * stays the same for the whole visit; the other one is reached by following its link.
 */
function render(language: LegalLanguage, visit: Visit): void {
  const { policyType } = visit;
  const labels = shared[language];
  const policy = policies[policyType];
  // Both notices stand in the page, and just the one for this address is shown and drawn.
  for (const type of TYPES) element(`${type}-notice`).hidden = type !== policyType;
  const notice = element(`${policyType}-notice`);
  // The fallback name depends on the language, so it is chosen at each render and not kept in the
  // Visit.
  draw(notice.querySelector('.policy-hero')!, heading(policy, language, visit.operator || labels.operator));
  draw(notice.querySelector('.policy-layout')!, body(policy, language, policyType));

  document.documentElement.lang = language === 'zh' ? 'zh-CN' : language;
  document.title = `${policy.title[language]} — Kuvo POS`;
  document.querySelector<HTMLMetaElement>('meta[name="description"]')!.content = policy.description[language];
  document.querySelector('.skip-link')!.textContent = labels.skip;
  document.querySelector('.policy-switch')!.setAttribute('aria-label', labels.legalNav);
  for (const type of TYPES) showLink(type, language, visit);
  const choice = element<HTMLSelectElement>('legal-language');
  choice.value = language;
  choice.setAttribute('aria-label', labels.language);

  // Keyed by element id. Setting textContent replaces whatever the element held, so none of these
  // may contain other elements that are still needed.
  const texts = {
    'return-store': visit.store ? labels.returnStore : labels.returnHome,
    'help-eyebrow': labels.helpEyebrow,
    'help-title': labels.helpTitle,
    'help-body': labels.helpBody,
    'print-policy': labels.print,
    'policy-contact': labels.contact,
    'legal-footer-line': labels.footer,
  };
  for (const [id, text] of Object.entries(texts)) element(id).textContent = text;
  // The document's name stands in mid-sentence, hence the small letters: 'tentang ketentuan'.
  const message = labels.contactMessage.replace('{policy}', labels[policyType].toLowerCase());
  // encodeURIComponent writes a blank as '%20'. URLSearchParams would write '+', which mail
  // programs may show as a plus sign.
  const mail = `mailto:${SUPPORT_ADDRESS}?subject=${encodeURIComponent('Kuvo POS')}&body=${encodeURIComponent(message)}`;
  element<HTMLAnchorElement>('policy-contact').href = mail;
  keepLanguage(language);
}

/** The links between the two documents take along where the visitor comes from. */
function showLink(type: PolicyType, language: LegalLanguage, { policyType, store, operator }: Visit): void {
  const link = document.querySelector<HTMLAnchorElement>(`[data-policy-link="${type}"]`)!;
  // Spreading '' adds nothing, so an unknown outlet or merchant leaves no empty parameter behind.
  // The name is the one from the address, never the fallback, which would otherwise stay in the
  // old language after a switch.
  const query = new URLSearchParams({ ...(store && { store }), ...(operator && { operator }), lang: language });
  link.textContent = shared[language][type];
  link.href = `/${type}?${query}`;
  link.classList.toggle('active', type === policyType);
  // Removed and not just left alone, so that the attribute is right whatever the page's markup
  // held before.
  if (type === policyType) link.setAttribute('aria-current', 'page');
  else link.removeAttribute('aria-current');
}

function heading({ eyebrow, title, summary }: LegalDocument, language: LegalLanguage, operator: string): Markup {
  const labels = shared[language];
  // The values go in as text: a merchant called '<b>Kopi</b>' appears with its brackets. The blank
  // between the two spans keeps date and version apart when the text is read or copied.
  return html`<p class="eyebrow">${eyebrow[language]}</p>
    <h1>${title[language]}</h1>
    <p class="intro">${interpolate(summary[language], operator)}</p>
    <p class="policy-meta"><span>${labels.effective} ${formatDate(labels.locale)}</span> <span>${labels.version} ${VERSION}</span></p>`;
}

function interpolate(text: string, operator: string): string {
  // Replaces every occurrence and takes the name literally, whereas replace() would give signs
  // such as '$&' in it a meaning of their own.
  return text.split('{operator}').join(operator);
}

/** The same day in every time zone that a device may have. */
function formatDate(locale: string): string {
  const day = { day: 'numeric', month: 'long', year: 'numeric', timeZone: 'Asia/Jakarta' } as const;
  // Noon UTC is 19:00 in Jakarta, still 4 September. Without the fixed zone, a device at UTC+12 or
  // beyond would show the 5th.
  return new Intl.DateTimeFormat(locale, day).format(new Date(`${EFFECTIVE_DATE}T12:00:00Z`));
}

function body({ sections }: LegalDocument, language: LegalLanguage, type: PolicyType): Markup {
  const labels = shared[language];
  // Must build the same address as the id in renderSection(), such as '#privacy-law', or the entry
  // leads nowhere.
  const links = sections.map(({ id, title }) => html`<li><a href="#${type}-${id}">${title[language]}</a></li>`);
  return html`<aside class="policy-aside">
      <p>${labels.onPage}</p>
      <nav aria-label="${type === 'privacy' ? labels.privacyToc : labels.termsToc}"><ol>${raw(links)}</ol></nav>
    </aside>
    <div class="policy-copy">${raw(sections.map((section, index) => renderSection(section, index, type, language)))}</div>`;
}

function renderSection(section: LegalSection, index: number, type: PolicyType, language: LegalLanguage): Markup {
  // The defaults let a section leave out bullets and sources; both then count as empty lists
  // below.
  const { id, title, paragraphs, bullets = [], note, sources = [] } = section;
  const points = bullets.map(text => html`<li>${text[language]}</li>`);
  const links = sources.map(
    ({ label, url }) =>
      html`<li><a class="legal-source" href="${url}" target="_blank" rel="noopener noreferrer">${label[language]}</a></li>`,
  );
  // The number comes from the position, so moving a section renumbers those after it, while its id
  // and the links to it stay. The !! turns a length of 0 into false, so that raw() isn't handed a
  // number to print.
  return html`<section id="${type}-${id}">
    <h2>${index + 1}. ${title[language]}</h2>
    ${raw(paragraphs.map(text => html`<p>${text[language]}</p>`))}
    ${raw(!!points.length && html`<ul>${raw(points)}</ul>`)}
    ${raw(note && html`<p class="policy-note">${note[language]}</p>`)}
    ${raw(!!links.length && html`<ul class="legal-sources">${raw(links)}</ul>`)}
  </section>`;
}
