/*
 * Draws a promotion as a self-contained SVG poster and puts its days, hours and dates into words.
 * posterSvg first settles the texts: the headline from the plan and discount, the condition built
 * around that headline, then the constraints and the schedule. Each is cut or broken to a fixed
 * number of letters, because SVG text does not wrap, and set at fixed heights on a 400 by 620
 * canvas. The helpers accept figures as numbers or as typed text, so a half-filled draft can be
 * drawn as well.
 */
import { html, type Markup, raw } from '../../../shared/page/html';
import type { Epoch, Promotion, PromotionPosterData, Store } from '../../../shared/records';
import { lastEvening } from '../../../shared/time/daily-hours';
import { DEFAULT_TIME_ZONE, toEpoch, wallClock } from '../../../shared/time/wall-clock';
import { giftBox, handset } from './poster-drawings';
import { fillIn, type PosterTexts, posterTexts } from './promotion-poster-texts';

/** An offer as its editor has it: figures are still what was typed. */
export type PosterPromotion = {
  [Field in keyof Promotion]?: Promotion[Field] | string | number[] | null;
};

export interface PosterOptions {
  /** Posters on one page need prefixes of their own. */
  idPrefix?: string;
  language?: string;
}

/**
 * Has to match the whole value, which keeps out quotes and other kinds of address. Anything else
 * gets the loading box in place of the code.
 */
const PICTURE = /^data:image\/png;base64,[A-Za-z\d+/=]+$/;
const CARD_BLUE = '#0969b5';
const SERIF = 'Georgia, serif';
const SANS = 'Arial, sans-serif';

/** A poster of the offer, as a drawing that stands by itself. */
export function posterSvg(data: PromotionPosterData, { idPrefix = '', language }: PosterOptions = {}): Markup {
  const { promotion, store = {}, company = {}, qr_data_url = '' } = data;
  // The id is used in url(#…) references, so other signs are removed. If nothing is left, a fixed
  // prefix takes over.
  const id = idPrefix.replace(/[^\w-]/g, '') || 'promotion-poster';
  const texts = posterTexts(language);
  const isChinese = language === 'zh-CN';
  const headline = headlineOf(promotion, texts);
  // Chinese letters are as wide as they are high: 24 of them at size 16 take 384 of the 400 units.
  const condition = brokenLines(conditionOf(promotion, texts, headline), isChinese ? 24 : 44);
  // Without its name, guests take one offer for another, or for all dishes.
  const name = fit((promotion.name ?? '').trim(), 38);
  const constraints = brokenLines(constraintsOf(promotion, texts).join(' · '), 52);
  // Without a name, the condition moves up to the name's line at 250.
  const conditionTop = name ? 271 : 250;
  // With a name and two condition lines, those stand at 271 and 292, so the constraints start at
  // 310. Their second line is then at 328, still above the days at 345.
  const constraintsTop = name && condition.length > 1 ? 310 : 289;
  const { days, time, dates } = posterSchedule(promotion, store, language);
  const phone = fit(store.phone || company.phone || '', 24);
  const address = brokenLines(store.address || company.npwp_address || '', 31);
  const title = fillIn(texts.title, {
    name: promotion.name || texts.promotion,
    outlet: store.name || company.brand_name || texts.place,
  });
  const centred = (y: number, size: number, text: string, weight = 400) =>
    html`<text x="200" y="${y}" font-size="${size}" font-weight="${weight}" text-anchor="middle">${text}</text>`;
  const beside = (x: number, y: number, text: string, size = 16) =>
    html`<text x="${x}" y="${y}" font-size="${size}">${text}</text>`;

  return withoutControls(html`<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 400 620" width="400" height="620" role="img" aria-labelledby="${id}-title" data-promotion-poster-art="" data-no-translate="" fill="#ffffff" font-family="${SANS}">
    <title id="${id}-title">${title}</title>
    <defs>
      <linearGradient id="${id}-card" x1="0" y1="0" x2="1" y2="1"><stop offset="0" stop-color="${CARD_BLUE}"/><stop offset="1" stop-color="#145787"/></linearGradient>
      <filter id="${id}-qr" color-interpolation-filters="sRGB"><feColorMatrix values="${blackToBlue()}"/></filter>
    </defs>
    <rect y="104" width="400" height="516" rx="21" fill="url(#${id}-card)"/>
    ${raw(giftBox())}
    <text x="200" y="218" font-family="${SERIF}" font-size="${[...headline].length > 12 ? 36 : 50}" text-anchor="middle">${headline}</text>
    ${raw(name && centred(250, 16, name, 700))}
    ${raw(condition.map((line, index) => centred(conditionTop + index * 21, 16, line)))}
    ${raw(constraints.map((line, index) => centred(constraintsTop + index * 18, 12, line)))}
    ${raw(centred(345, 17, days, 600))}
    ${raw(centred(399, 17, time))}
    ${raw(dates !== '-' && centred(429, 15, dates))}
    <path d="M34 450H370" stroke="#ffffff" stroke-width="2" opacity="0.55"/>
    ${raw(PICTURE.test(qr_data_url) ? html`<image x="17" y="472" width="116" height="116" href="${qr_data_url}" filter="url(#${id}-qr)"/>` : noCode(texts))}
    ${raw(beside(148, 493, fit(store.name || company.brand_name || 'Outlet', 29)))}
    ${raw(phone && html`${raw(handset())}${raw(beside(175, 525, phone))}`)}
    ${raw(address.map((line, index) => beside(148, 557 + index * 22, line, 14)))}
  </svg>`);
}

/** Such signs come along with copied titles, where one breaks a line. No viewer opens a drawing that holds one. */
function withoutControls(drawing: Markup): Markup {
  // Runs over the finished drawing, so inserted texts are covered wherever they stand. The u flag
  // makes a surrogate pair count as one sign, so emoji stay while a lone half becomes a blank.
  return drawing.replace(/[^\n -\ud7ff\ue000-\ufffd\u{10000}-\u{10ffff}]/gu, ' ') as Markup;
}

function noCode({ loading }: PosterTexts): Markup {
  return html`<g opacity="0.8"><rect x="18" y="473" width="114" height="114" rx="8" fill="none" stroke="#ffffff"/><text x="75" y="534" font-size="12" text-anchor="middle">${loading}</text></g>`;
}

/** Leaves white as it is. */
function blackToBlue(): string {
  const channels = [1, 3, 5].map(at => Number.parseInt(CARD_BLUE.slice(at, at + 2), 16) / 255);
  // Each channel becomes input * (1 - share) + share. For red, 09 is 9 / 255 = 0.0353, which gives
  // the row "0.9647 0 0 0 0.0353": black 0 turns into 0.0353, and white 1 stays 1.
  const rows = channels.map((share, channel) => {
    const row = [0, 0, 0, 0, share];
    row[channel] = 1 - share;
    return row.map(value => Number(value.toFixed(4))).join(' ');
  });
  // The last row passes the opacity through unchanged.
  return [...rows, '0 0 0 1 0'].join(' ');
}

/**
 * A missing discount gives an empty text, so that fillIn drops it, while missing quantities count
 * as 1 and missing sums read "0".
 */
function figuresOf(promotion: PosterPromotion): Record<string, string> {
  const nth = count(promotion.nth_quantity);
  return {
    v: Number(promotion.value) > 0 ? amount(promotion.value) : '',
    b: amount(count(promotion.buy_quantity)),
    f: amount(count(promotion.free_quantity)),
    n: String(nth),
    nth: `${nth}${ordinalSuffix(nth)}`,
    m: amount(promotion.minimum_spend),
    q: amount(count(promotion.qualification_min_quantity)),
    l: amount(promotion.multiply_limit),
    x: amount(promotion.max_discount),
  };
}

function headlineOf(promotion: PosterPromotion, texts: PosterTexts): string {
  const kind = promotion.discount_type === 'fixed' ? 'amount' : 'percentage';
  // For buy_x_get_y the discount type plays no part. Any type other than "fixed" reads as a
  // percentage.
  return fillIn(texts[promotion.marketing_plan === 'buy_x_get_y' ? 'buy' : kind], figuresOf(promotion));
}

function conditionOf(promotion: PosterPromotion, texts: PosterTexts, headline: string): string {
  const { marketing_plan: plan, gift_item_selection, qualification_type, minimum_repeat } = promotion;
  const isGift = plan === 'buy_x_get_y';
  const hasMinimum = Number(promotion.minimum_spend) > 0;
  // A gift needs no discount value, while minimum_purchase needs its least spend besides the
  // value.
  const lacksFigures = (!isGift && !(Number(promotion.value) > 0)) || (plan === 'minimum_purchase' && !hasMinimum);
  // A language that has no text for this case goes on to the ordinary condition, gaps and all.
  if (texts.incomplete && lacksFigures) return texts.incomplete;
  // The order decides: a same-day purchase condition wins over the plan, and the plan over the
  // plain wording with or without a least spend.
  const text = () => {
    if (qualification_type === 'same_day_paid_item') return texts.member;
    if (isGift) return gift_item_selection ? texts.chosenGifts : texts.cheapestGifts;
    if (plan === 'nth_item_percentage') return texts.everyNth;
    if (plan === 'minimum_purchase' && isOn(minimum_repeat)) return texts.eachFull;
    return hasMinimum ? texts.spend : texts.enjoy;
  };
  // For use inside a sentence: "Potongan Rp 20.000" becomes "potongan Rp 20.000" after "Setiap
  // belanja Rp 200.000,".
  const within = headline.charAt(0).toLowerCase() + headline.slice(1);
  return fillIn(text(), { ...figuresOf(promotion), D: headline, d: within });
}

function constraintsOf(promotion: PosterPromotion, texts: PosterTexts): string[] {
  const { cashier_only, applies_outlet, applies_delivery, enabled } = promotion;
  const [inOutlet, byDelivery] = [isOn(applies_outlet), isOn(applies_delivery)];
  // Named only if exactly one of the two is on. With both or neither there is nothing to tell
  // apart, and the false is filtered out below.
  const place = byDelivery && !inOutlet ? texts.delivery : inOutlet && !byDelivery && texts.outlet;
  // The limit needs repeating to be on as well as its own switch. A draft that has no enabled
  // field is not called paused, but one with 0 is.
  const parts = [
    isOn(promotion.minimum_repeat) && isOn(promotion.multiply_limit_enabled) && texts.limit,
    Number(promotion.max_discount) > 0 && texts.maximum,
    isOn(cashier_only) ? texts.cashier : place,
    enabled !== undefined && !isOn(enabled) && texts.paused,
  ];
  return parts.filter(text => text !== false).map(text => fillIn(text, figuresOf(promotion)));
}

/** When the offer holds, as its poster says it. */
export function posterSchedule(
  promotion: PosterPromotion,
  store: Partial<Pick<Store, 'timezone'>> = {},
  language = 'en',
): { days: string; time: string; dates: string } {
  const texts = posterTexts(language);
  // Brings a list and a text to the same form: [1, 3, 5] and "1,3,5" both end as three entries. A
  // missing value means the whole week, but an empty one leaves no day.
  const listed = [promotion.weekdays ?? '0,1,2,3,4,5,6'].flat().join(',').split(',');
  // Duplicates go, so that seven entries really are seven days. The default sort compares as text,
  // which is right for single digits.
  const days = [...new Set(listed.filter(day => /^\s*[0-6]\s*$/.test(day)).map(Number))].sort();
  const { valid_from, valid_to } = promotion;
  // Both times are needed to find the last evening: an offer from 20:00 to 02:00 that ends on 2
  // March at 02:00 is shown as ending 01/03/2026.
  const [start_time, end_time] = [promotion.start_time, promotion.end_time].map(String);
  // A draft has the day as it was typed.
  const last = typeof valid_to === 'number' ? lastEvening({ start_time, end_time, valid_to }) : valid_to;
  const [from, to] = [valid_from, last].map(time => dateText(time, store.timezone));
  return {
    days: days.length === 7 ? texts.everyDay : days.map(day => texts.days.split(' ')[day]).join(', ') || texts.noDays,
    time: `${promotion.start_time || '09:00'}-${promotion.end_time || '22:00'}`,
    dates: from || to ? `${from || texts.now} - ${to || texts.noEnd}` : '-',
  };
}

/** Of a moment, or of a day as a date field has it. */
function dateText(time: Epoch | string | number[] | null | undefined, timeZone?: string): string {
  // A typed day is used as it is. Taking it for a moment and moving it into the store's time zone
  // could land on the day before or after.
  const typed = /^(\d{4})-(\d\d)-(\d\d)$/.exec(String(time ?? ''));
  const epoch = toEpoch(time as Epoch | string | null | undefined);
  if (!typed && Number.isNaN(epoch)) return '';
  // A moment is first turned into the store's local date, and the parts are then reversed:
  // 2026-03-01 becomes 01/03/2026.
  const day = typed ? typed[0] : wallClock(epoch, timeZone || DEFAULT_TIME_ZONE).slice(0, 10);
  return day.split('-').reverse().join('/');
}

/**
 * Takes true, 1 and "1" as on. A missing value becomes NaN and counts as off.
 */
function isOn(value: unknown): boolean {
  return value === true || Number(value) === 1;
}

/** At least one of them. */
function count(value: unknown): number {
  // Blank, zero and unreadable figures become 1, so buy_x_get_y with 2 to buy and no free quantity
  // reads as buy 2, free 1.
  return Number(value) || 1;
}

function amount(value: unknown): string {
  // Indonesian grouping in all languages: 100000 becomes "100.000" and 2.5 becomes "2,5". What
  // cannot be read becomes "0".
  return (Number(value) || 0).toLocaleString('id-ID', { maximumFractionDigits: 2 });
}

function ordinalSuffix(number: number): string {
  // Tested before the last digit, which would turn 11 into "11st"; 111 % 100 is 11 too.
  if ([11, 12, 13].includes(number % 100)) return 'th';
  // 22 gives index 2, "nd". Digits from 4 up lie past the list and fall back to "th".
  return ['th', 'st', 'nd', 'rd'][number % 10] ?? 'th';
}

/** Cut to so many letters. */
export function fit(text: string, most: number): string {
  // Spreading splits by code point, so an emoji made of a surrogate pair is not cut in half. The
  // mark counts as a letter: 39 letters with a limit of 38 keep 37 and the mark.
  const letters = [...text];
  return letters.length > most ? `${letters.slice(0, most - 1).join('')}…` : text;
}

/** At most two lines; a line ends at a blank unless that would leave it half empty, and no amount is torn apart. */
export function brokenLines(text: string, most: number): string[] {
  // The search below looks for plain blanks, so a non-breaking one keeps "Rp" on the same line as
  // its number.
  const rest = text.trim().replace(/Rp (?=\d)/g, 'Rp\u00a0');
  const letters = [...rest];
  if (letters.length <= most) return rest ? [rest] : [];
  // Looks one letter past the limit, so a blank right after a full line still counts and the line
  // may use its whole length.
  const blank = letters.slice(0, most + 1).lastIndexOf(' ');
  // Text without blanks, such as Chinese, gives -1 and is cut at the limit.
  const end = blank > most / 2 ? blank : most;
  return [letters.slice(0, end).join('').trim(), fit(letters.slice(end).join('').trim(), most)];
}
