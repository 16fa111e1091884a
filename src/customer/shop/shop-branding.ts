/*
 * Dresses the guest page for one outlet from a menu reply: document title, colours, names, logos,
 * cover, hero texts and icons. One exported function runs the steps and passes the same reply on
 * to applyCustomerStoreInfo for the facts below. The colour, name, logo and cover steps handle the
 * missing case too, so a later reply doesn't show what an earlier one set. The elements are looked
 * up by id and have to be in the page already.
 */
import { readColour } from '../../shared/colour-light';
import { draw, nodesOf } from '../../shared/page/html';
import type { CustomerMenuProfile, PublicMenuReply } from '../../shared/records';
import { shopTones } from '../../shared/shop-tones';
import { catalogTerms } from '../catalog/catalog-texts';
import { customerIcon } from '../frame/customer-icons';
import { tr } from '../frame/language';
import { applyCustomerStoreInfo } from './shop-facts';
import { companyName, heroText } from './shop-texts';

/** Gives the page the outlet's own face. */
export function applyCustomerBranding(reply: PublicMenuReply): void {
  const { store, customer_menu: profile = {} } = reply;
  const terms = catalogTerms();
  applyColours(profile);
  document.title = `${store.name} ${tr(terms.label)} — Kuvo POS`;
  showNames(reply, profile);
  showLogo(reply, 'guest-brand-monogram', 'guest-brand-logo');
  showLogo(reply, 'guest-profile-monogram', 'guest-profile-logo-image');

  const fallbackText = tr('Choose your favourites and send the order to the store.');
  // heroText gives an empty string when the outlet wrote nothing, hence || and not ?? for the
  // fallbacks.
  showOwnText('guest-store', heroText(reply, 'hero_title') || store.name);
  showOwnText('guest-address', heroText(reply, 'hero_text') || fallbackText);
  showOwnText('guest-hero-kicker', heroText(reply, 'hero_kicker') || companyName(reply));
  // Needs an explicit true, whereas the directions link in showContacts disappears only on an
  // explicit false.
  showOwnText('guest-location', (profile.show_address === true && store.address) || '');
  showCover(profile.cover_image_url);
  applyCustomerStoreInfo(reply);
  drawIcons();

  byId('guest-catalog-kicker').textContent = tr(terms.heading);
  byId('guest-catalog-title').textContent = tr(terms.title);
  byId('guest-catalog-copy').textContent = tr(terms.copy);
  const search = byId<HTMLInputElement>('guest-search');
  search.placeholder = tr(terms.search);
  search.setAttribute('aria-label', tr(terms.search));
  byId('guest-brand-visual').setAttribute('role', 'img');
  byId('guest-brand-visual').setAttribute('aria-label', `${store.name} ${tr(terms.label)}`);
}

/**
 * The cast hides a null: an id that the page lacks fails at the caller's first use of the element.
 */
function byId<Found extends HTMLElement = HTMLElement>(id: string): Found {
  return document.getElementById(id) as Found;
}

function applyColours({
  card_style,
  primary_color,
  secondary_color,
  accent_color,
  background_color,
}: Partial<CustomerMenuProfile>): void {
  const { style, classList } = document.documentElement;
  // Sets an outlet's own colour if readColour accepts it, and returns the colour then in force, so
  // that shopTones can work from it either way.
  const settle = (name: string, own: string | undefined): string => {
    if (own && readColour(own)) {
      style.setProperty(name, own);
      return own;
    }
    // The inline value has to go before the read, or the colour of an earlier profile would come
    // back as the default.
    style.removeProperty(name);
    return getComputedStyle(document.documentElement).getPropertyValue(name);
  };
  settle('--shop-secondary', secondary_color);
  const tones = shopTones({
    primary: settle('--shop-primary', primary_color),
    action: settle('--shop-action', accent_color),
    background: settle('--shop-background', background_color),
  });
  for (const [name, tone] of Object.entries(tones)) style.setProperty(name, tone);
  classList.toggle('square-cards', card_style === 'square');
}

function showNames(reply: PublicMenuReply, profile: Partial<CustomerMenuProfile>): void {
  const [company, store] = [byId('guest-company-name'), byId('guest-header-store')];
  company.textContent = companyName(reply);
  company.hidden = profile.show_company_name !== true;
  store.textContent = reply.store.name;
  store.hidden = profile.show_store_name !== true;
  // The wrapper goes too when both names are hidden.
  company.parentElement!.hidden = company.hidden && store.hidden;
}

/** An outlet without a logo shows its first letter. */
function showLogo(reply: PublicMenuReply, monogramId: string, pictureId: string): void {
  const { logo } = reply.branding ?? {};
  const [monogram, picture] = [byId(monogramId), byId<HTMLImageElement>(pictureId)];
  const company = companyName(reply);
  monogram.hidden = !!logo;
  picture.hidden = !logo;
  // Taking the first element of a string keeps a surrogate pair whole. ' teras' gives T; with
  // neither a store nor a company name it is M.
  const [first = 'M'] = (reply.store.name ?? '').trim() || company.trim();
  monogram.textContent = first.toUpperCase();
  if (!logo) return;
  // The attribute holds the address as written, while the src property would give it resolved, so
  // '/logo.png' would never match.
  if (picture.getAttribute('src') !== logo.url) picture.src = logo.url;
  picture.alt = logo.alt_text || `${company} logo`;
}

function showOwnText(id: string, text: string): void {
  const place = byId(id);
  place.dataset['noTranslate'] = '';
  place.textContent = text;
}

function showCover(url: string | null | undefined): void {
  // Backslashes and quotes could end or alter the quoted CSS string: '/a"b.png' becomes
  // url("/a%22b.png").
  const address = url?.replaceAll('\\', '%5C').replaceAll('"', '%22');
  byId('guest-cover').style.backgroundImage = address ? `url("${address}")` : '';
}

function drawIcons(): void {
  // Branding is applied repeatedly, so a button that has its icon is passed over.
  for (const button of document.querySelectorAll<HTMLElement>('[data-customer-action]'))
    if (!button.querySelector('.icon')) button.prepend(nodesOf(customerIcon(button.dataset['customerAction']!)));
  const mark = document.querySelector('#customer-reviews-panel .empty-mark');
  if (mark) draw(mark, customerIcon('star'));
}
