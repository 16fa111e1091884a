/*
 * Builds the store info panel as markup: member offers, pictures, introduction, details and
 * opening hours. The model prepares the data, and a set of words with money, language and
 * translators is handed to each part. Parts without content give null. The data attributes written
 * here are what mount reads to find the strip, the counter and the pressed button, so both have to
 * change together.
 */
import { ChevronDown } from 'lucide';
import { html, type Markup, raw } from '../../shared/page/html';
import { icon } from '../../shared/page/icon';
import type { OutletPublicInfo, PublicMenuReply } from '../../shared/records';
import { guestWord } from '../../shared/texts/guest-texts';
import { dayHoursText, hoursText, WEEK } from '../../shared/time/opening-hours';
import { DEFAULT_TIME_ZONE } from '../../shared/time/wall-clock';
import { model, type OfferBenefit, type StoreModel, type StoreOffer } from './store-model';
import { asWritten, translate } from './store-texts';

export interface PanelOptions {
  money?: (value: number) => string;
  lang?: string;
  tr?: (text: string) => string;
}

/**
 * The options with their defaults filled in, so that the parts needn't check for missing ones.
 */
interface Words {
  money: (value: number) => string;
  /** In this page's own words. */
  own: (text: string) => string;
  tr: (text: string) => string;
  lang: string;
}

/** What the tab "Store Info" shows. */
export function markup(data: PublicMenuReply, options: PanelOptions = {}): Markup {
  // Without options, amounts are plain numbers and the language is English.
  const { money = String, lang = 'en', tr = asWritten } = options;
  const words: Words = { money, tr, lang, own: text => translate(text, lang, tr) };
  const store = model(data);
  return html`${raw(offersMarkup(store.cards, words))}
    ${raw(galleryMarkup(store.outlet, data.store.name, words))}
    ${raw(
      store.info.introduction &&
        html`<section class="card store-introduction"><h2>${words.own('Outlet Introduction')}</h2><p data-no-translate>${store.info.introduction}</p></section>`,
    )}
    <section class="card store-details" aria-label="${words.own('Store information')}">
      ${raw(detailsMarkup(store, data, words))}
      ${raw(hoursMarkup(store.outlet, data.store.timezone || DEFAULT_TIME_ZONE, words))}
    </section>`;
}

function offersMarkup(offers: readonly StoreOffer[], { own, tr, money }: Words): Markup | null {
  if (!offers.length) return null;
  // The kinds of benefit share no tag; the key that is present tells which one it is.
  const benefit = (of: OfferBenefit) =>
    'percent' in of ? tr(`${of.percent}% OFF`) : 'amount' in of ? money(of.amount) : own(of.words);
  // The benefit stays in the rest object because its name is already taken by the function above.
  // Type and id go into data attributes, from which mount passes them to onOffer; an owned offer
  // gets a disabled button.
  const rows = offers.map(
    ({ id, type, name, owned, ...offer }) => html`<li>
      <span><b data-no-translate>${name}</b><small>${benefit(offer.benefit)}</small></span>
      <button type="button" class="button" data-store-offer="${type}" data-id="${id}" aria-label="${own(owned ? 'Added' : 'Get')} · ${name}"${owned && ' disabled'}>${own(owned ? 'Added' : 'Get')}</button>
    </li>`,
  );
  return html`<section class="card store-offers" aria-label="${own('Member offers')}"><h2>${own('Member offers')}</h2><ul>${raw(rows)}</ul></section>`;
}

function galleryMarkup({ photos = [] }: OutletPublicInfo, name: string, { own }: Words): Markup | null {
  // Without pictures there is no strip, and mount then leaves scrolling and stepping aside.
  if (!photos.length) return null;
  const pictures = photos.map(
    ({ url, alt_text }) => html`<img src="${url}" alt="${alt_text || name}" loading="lazy" data-no-translate>`,
  );
  // The step is written as -1 or 1, which mount turns back into a number and adds to the current
  // index.
  const step = (by: number, label: string, sign: string) =>
    html`<button type="button" class="button icon-only" data-gallery-step="${by}" aria-label="${own(label)}">${sign}</button>`;
  // The counter and buttons appear only from two pictures on. The counter starts at 1, matching
  // mount's first index of 0.
  return html`<section class="store-gallery" aria-label="${own('Store information')}">
    <div class="picture-strip" data-gallery tabindex="0">${raw(pictures)}</div>
    ${raw(
      photos.length > 1 &&
        html`<p>${raw(step(-1, 'Previous picture', '‹'))}<span aria-live="polite"><span data-gallery-place>1</span> / ${photos.length}</span>${raw(step(1, 'Next picture', '›'))}</p>`,
    )}
  </section>`;
}

function detailsMarkup({ info, minimum, maximum }: StoreModel, data: PublicMenuReply, words: Words): Markup {
  const { money, own, tr, lang } = words;
  // Chinese and Japanese lists take their own comma; testing the start of the code covers 'zh-CN'
  // as well.
  const comma = /^(zh|ja)/.test(lang) ? '、' : ', ';
  const list = (labels: readonly string[] = []) => labels.map(tr).join(comma);
  const kitchens = (info.food_types ?? []).map(label => guestWord(label, tr, lang));
  // Equal limits or a missing maximum give one price: 90.000 to 90.000 is shown once. A null
  // minimum never reaches money, because the price row checks for it first.
  const range = minimum === maximum || maximum === null ? [minimum] : [minimum, maximum];
  // The address shows unless the profile says false, the same rule as for the directions link.
  const showsAddress = data.customer_menu?.show_address !== false;
  const rows: [label: string, value: string | undefined | false | null][] = [
    ['Price', minimum !== null && range.map(price => money(price!)).join(' – ')],
    ['Food type', kitchens.join(comma)],
    ['Food', list(info.dietary)],
    ['Meal times', list(info.meal_times)],
    ['Features', list(info.features)],
    ['Address', showsAddress && data.store.address],
  ];
  // Drops rows whose value is false, missing or empty; a list without labels joins to an empty
  // string.
  const filled = rows.filter(([, value]) => value);
  return html`<dl>${raw(filled.map(([label, value]) => html`<div><dt>${own(label)}</dt><dd data-no-translate>${value}</dd></div>`))}</dl>`;
}

function hoursMarkup(outlet: OutletPublicInfo, timeZone: string, { own, tr }: Words): Markup {
  const { open_now, by_week, days, daily_hours } = outlet;
  // Both this and the daily text are functions, so only the one that by_week selects is built. A
  // day without hours reads as closed.
  const week = () =>
    WEEK.map(
      ([weekday, name]) =>
        html`<div><dt>${tr(name)}</dt><dd>${dayHoursText(days, weekday) || own('Closed')}</dd></div>`,
    );
  // Daily hours count only while enabled; otherwise the outlet is said to have no restriction.
  const always = () =>
    daily_hours?.enabled ? `${own('Every day')}: ${hoursText(daily_hours)}` : own('No opening-hour restriction');
  // The same rule as for the status line above the panel: only an explicit false means closed.
  const isClosed = open_now === false;
  return html`<details class="store-hours">
    <summary><span>${own('Opening hours')}</span><span class="${isClosed ? 'closed-now' : 'open-now'}">${own(isClosed ? 'Closed now' : 'Open now')}</span>${raw(icon(ChevronDown))}</summary>
    ${raw(by_week ? html`<dl>${raw(week())}</dl>` : html`<p>${always()}</p>`)}
    <small>${own('Outlet timezone')}: ${timeZone}</small>
  </details>`;
}
