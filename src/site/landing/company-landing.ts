/*
 * Fills the public page of one company. start() takes the name from the address, read() asks the
 * service for it, and render() writes the company, its colours, its links and one card for each
 * store. Whatever fails on the way is thrown as an Error with a text for the visitor, and start()
 * hands it to renderError, which uses the same places of the page. Names and addresses go in as
 * text or through html, while raw takes pieces that html has already made.
 */
import { draw, html, type Markup, raw } from '../../shared/page/html';
import type { ReplyTo } from '../../shared/requests/service';
import type { CompanyLanding, LandingStore } from '../../shared/requests/service/site';
import { shopTones } from '../../shared/shop-tones';

/**
 * Stands in for each colour that the company lacks or gives in another form. The order of the keys
 * matters to paint.
 */
const COLOURS = { primary: '#145787', secondary: '#0969b5', accent: '#278ac0', background: '#f3faff' } as const;
type ColourName = keyof typeof COLOURS;

const DESCRIPTIONS: Readonly<Record<string, readonly [menu: string, items: string]>> = {
  'zh-CN': ['探索我们的门店，选择地点查看菜单并点餐。', '探索我们的门店，选择地点浏览商品并下单。'],
  id: [
    'Temukan lokasi kami, lalu pilih toko untuk melihat menu dan memesan.',
    'Temukan lokasi kami, lalu pilih toko untuk melihat item dan memesan.',
  ],
  ko: [
    '매장을 둘러보고 메뉴를 확인하여 주문할 지점을 선택하세요.',
    '매장을 둘러보고 상품을 확인하여 주문할 지점을 선택하세요.',
  ],
  ja: [
    '店舗を探し、メニューを見て注文する店舗を選択してください。',
    '店舗を探し、商品を見て注文する店舗を選択してください。',
  ],
  en: [
    'Explore our locations, then choose a store to view the menu and order.',
    'Explore our locations, then choose a store to browse items and order.',
  ],
};

/**
 * Without the global, the English text is shown as it stands, and the language counts as English.
 */
const t = (text: string): string => globalThis.VezERIR18a?.t(text) ?? text;
const lang = (): string => globalThis.VezERIR18a?.lang ?? 'en';

/** Shows the company whose name ends the page's address. */
export async function start(): Promise<void> {
  try {
    // The await has to stay inside the try: without it, render would get a promise instead of the
    // reply.
    render(await read(slugOf(location.pathname)));
  } catch (failure) {
    renderError(failure as Error);
  }
}

/**
 * The empty parts are dropped, so a slash at the end does no harm: /landing-page/kopi%20n/ gives
 * "kopi n". A path without parts gives an empty name.
 */
function slugOf(path: string): string {
  try {
    return decodeURIComponent(path.split('/').filter(Boolean).pop() ?? '');
  } catch {
    // A broken escape such as %E0%A4%A makes decodeURIComponent throw. No company can have that
    // address, so it counts as not found.
    throw notFound();
  }
}

function notFound(): Error {
  return new Error(t('Company landing page not found.'));
}

/** Nothing says that there is no such company: the network failed. */
class Unreachable extends Error {}

async function read(slug: string): Promise<ReplyTo<'GET /api/public/landing-page/{slug}'>> {
  const address = `/api/public/landing-page/${encodeURIComponent(slug)}`;
  // fetch rejects when no answer arrives; a 404 or 502 still resolves and is handled below. The
  // separate class lets renderError offer another try.
  const reply = await fetch(address, { headers: { 'Accept-Language': lang() } }).catch(() => {
    throw new Unreachable(t('This page cannot be reached. Check your connection and try again.'));
  });
  // A body that is not JSON becomes an empty object. After a success, render then calls the page
  // incomplete; after a failure, the general "not found" text is used.
  const body = await reply.json().catch(() => ({}));
  if (reply.ok) return body;
  throw body?.error?.message ? new Error(body.error.message) : notFound();
}

function render({ company, stores, branding, terminology }: CompanyLanding): void {
  // Checked before anything is written, so an incomplete reply leaves no half-filled page. An
  // empty list of stores passes, and is drawn as a sentence of its own.
  if (!company?.brand_name || !stores || !branding || !terminology)
    throw new Error(t('This page is incomplete. Try again later.'));
  const { brand_name } = company;
  const isMenu = company.business_type === 'fnb';
  document.title = `${brand_name} — Kuvo POS`;
  paint(branding);
  for (const id of ['landing-header-company', 'landing-title']) {
    // Sets the attribute data-no-translate, which marks the brand name as no text to translate.
    // renderError takes it off the title again.
    element(id).dataset['noTranslate'] = '';
    element(id).textContent = brand_name;
  }
  element('landing-description').textContent = localizedCopy(company);
  for (const id of ['landing-monogram', 'landing-hero-monogram']) element(id).textContent = monogram(brand_name);
  showLogo(branding.logo, brand_name);

  // Without stores the first one is undefined, and the link to the menu is left out.
  draw(element('landing-actions'), actions(company, stores[0]));
  element('landing-store-copy').textContent = t(
    isMenu ? 'Choose a location to view the menu and order.' : 'Choose a location to browse items and order.',
  );
  const none = html`<p class="landing-empty"><strong>${t('No active stores')}</strong> ${t('This company has no active locations available right now.')}</p>`;
  const cards = stores.map((store, index) => storeCard(store, index, catalogLink(company)));
  draw(element('landing-store-grid'), cards.length ? html`${raw(cards)}` : none);
  const count = `${stores.length} ${stores.length === 1 ? 'store' : 'stores'}`;
  const description = [brand_name, count, terminology.catalog_label].join(' · ');
  document.querySelector<HTMLMetaElement>('meta[name="description"]')!.content = description;
}

function element<T extends HTMLElement>(id: string): T {
  return document.getElementById(id) as T;
}

/** The page says this itself: no dictionary has it. */
function localizedCopy({ business_type }: CompanyLanding['company']): string {
  // A language without an entry gets the English pair.
  const [menu, items] = DESCRIPTIONS[lang()] ?? DESCRIPTIONS['en']!;
  return business_type === 'fnb' ? menu : items;
}

function catalogLink({ business_type }: CompanyLanding['company']): string {
  return t(business_type === 'fnb' ? 'View menu' : 'Browse items');
}

/** The company's four colours, and what makes texts on them and in them readable. */
function paint(branding: CompanyLanding['branding']): void {
  const { style } = document.documentElement;
  const names = Object.keys(COLOURS) as ColourName[];
  // The result follows the order of the keys in COLOURS: another order there would swap the
  // colours here without a type error.
  const [primary, secondary, accent, background] = names.map(name =>
    color(branding[`${name}_color`], COLOURS[name]),
  ) as [string, string, string, string];
  const own = { primary, secondary, accent, bg: background };
  for (const [name, value] of Object.entries(own)) style.setProperty(`--landing-${name}`, value);
  // These tones keep the names that shopTones gives them. The two later calls run it with another
  // action colour and copy single tones to names of their own, so they don't overwrite these.
  const tones = shopTones({ primary, action: accent, background });
  for (const [name, tone] of Object.entries(tones)) style.setProperty(name, tone);
  const links = shopTones({ primary, action: secondary, background });
  style.setProperty('--landing-link', links['--accent']!);
  style.setProperty('--landing-tint', links['--accent-soft']!);
  // The primary colour serves as its own action colour here, to get a tone for the name.
  style.setProperty('--landing-name', shopTones({ primary, action: primary, background })['--accent']!);
}

/**
 * Takes a hash and exactly six hex digits in either case: "#AA3311" passes, while "#abc", a colour
 * name or a missing value gives the usual colour.
 */
function color(value: unknown, usual: string): string {
  return typeof value === 'string' && /^#[\da-f]{6}$/i.test(value) ? value : usual;
}

/** "Kopi Nusantara" is KN. */
function monogram(name: string): string {
  // At most two words count, so "kopi nusantara jaya" gives KN too, and a single word gives one
  // letter. Spreading the word keeps a character beyond the basic plane whole, where an index
  // would cut it in half.
  const words = name.trim().split(/\s+/).slice(0, 2);
  return words
    .map(word => [...word][0])
    .join('')
    .toUpperCase();
}

function showLogo(logo: CompanyLanding['branding']['logo'], brand: string): void {
  // Without a logo, the monogram in the header stays in sight.
  if (!logo) return;
  const picture = element<HTMLImageElement>('landing-company-logo');
  picture.src = logo.url;
  picture.alt = logo.alt_text || `${brand} logo`;
  picture.hidden = false;
  element('landing-monogram').hidden = true;
}

function actions(company: CompanyLanding['company'], first: LandingStore | undefined): Markup {
  const { website_url } = company;
  const menu = first && html`<a class="button primary" href="${menuOf(first)}">${catalogLink(company)} →</a>`;
  // The pattern wants http or https at the start, so a "javascript:" address gives no link. A
  // missing address is tested as an empty text and fails as well.
  const site =
    /^https?:\/\//i.test(website_url ?? '') &&
    html`<a class="button" href="${website_url}" target="_blank" rel="noopener noreferrer">${t('Visit website')} ↗</a>`;
  return html`${raw(menu)}${raw(site)}`;
}

/**
 * Escaped as one part of the path: "a/b" becomes /menu/a%2Fb.
 */
function menuOf({ public_id }: LandingStore): string {
  return `/menu/${encodeURIComponent(public_id)}`;
}

function storeCard(store: LandingStore, index: number, label: string): Markup {
  const { name, address, phone, timezone } = store;
  // The company's own address is marked as not to be translated; the sentence in its place is a
  // text of the page and has no such mark.
  const place = address
    ? html`<p class="landing-address" data-no-translate>${address}</p>`
    : html`<p class="landing-address">${t('Address available at the store')}</p>`;
  // A missing phone or time zone leaves no empty chip.
  const contacts = [phone, timezone].filter(Boolean).map(text => html`<span class="chip">${text}</span>`);
  return html`<article class="landing-store-card">
    <span class="landing-number" aria-hidden="true">${String(index + 1).padStart(2, '0')}</span>
    <h3 data-no-translate>${name}</h3>
    ${raw(place)}
    <p class="landing-contact" data-no-translate>${raw(contacts)}</p>
    <a class="landing-store-link" href="${menuOf(store)}"><span>${label}</span> <i aria-hidden="true">→</i></a>
  </article>`;
}

function renderError(failure: Error): void {
  const { message } = failure;
  // The title may still carry the mark of a brand name if render failed after setting it. Deleting
  // an absent entry does nothing.
  delete element('landing-title').dataset['noTranslate'];
  element('landing-title').textContent = t('Page unavailable');
  element('landing-description').textContent = message;
  if (failure instanceof Unreachable) {
    // The link leads to the same path, so following it loads the page and asks the service again.
    draw(element('landing-actions'), html`<a class="button primary" href="${location.pathname}">${t('Try again')}</a>`);
    // Clears what an earlier run left in the grid. The function ends here, because the lines below
    // say that the company was not found.
    draw(element('landing-store-grid'), html``);
    return;
  }
  draw(element('landing-actions'), html`<a class="button primary" href="/">Kuvo POS</a>`);
  const missing = html`<p class="landing-error"><strong>${t('Company landing page not found')}</strong> ${message}</p>`;
  draw(element('landing-store-grid'), missing);
}
