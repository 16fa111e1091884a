/*
 * Turns a membership into markup, without touching the page or fetching anything. The main
 * function adds up the figures, then has each card drawn with its status, benefits and look, and
 * lists of details share one helper. Wording and formatting come from the caller's options, which
 * are completed with defaults once and then handed down. The status of a card decides its label,
 * its warning and whether its balance counts, so these can't disagree.
 */
import { isOff } from '../../shared/flags';
import { memberCardLook } from '../../shared/member-card-look';
import { html, type Markup, raw } from '../../shared/page/html';
import type { PublicCard } from '../../shared/records';
import type { Membership } from '../../shared/requests/service/guests';
import { asWritten } from './membership-texts';

/**
 * Each is optional; render fills in what is left out with plain English and unformatted values.
 */
export interface MembershipOptions {
  tr?: (text: string) => string;
  money?: (value: number) => string;
  number?: (value: number) => string;
  date?: (epoch: number) => string;
  birthday?: (day: string) => string;
  /** Whether there are coupons or further cards to see to. */
  showManage?: boolean;
}

type Words = Required<MembershipOptions>;

/**
 * The order decides when several apply: a card both frozen and inactive is "Frozen". The English
 * words are also compared in the code below, so they are translated only when shown.
 */
export function cardStatus({ frozen, active, eligible }: Pick<PublicCard, 'frozen' | 'active' | 'eligible'>): string {
  if (frozen) return 'Frozen';
  if (isOff(active)) return 'Inactive';
  return isOff(eligible) ? 'Not available at this outlet' : 'Active';
}

/** A membership with all that it holds. */
export function render(data: Membership, options: MembershipOptions = {}): Markup {
  // The options are spread last and win over the defaults. A key that is present but undefined
  // would win too, so leave it out instead.
  const words: Words = {
    tr: asWritten,
    money: value => `Rp${value}`,
    number: String,
    date: String,
    birthday: asWritten,
    showManage: true,
    ...options,
  };
  const { tr, money, number, date, birthday, showManage } = words;
  const { member, cards, company, points } = data;
  // Only an active card with a wallet can pay here. Of a usable card with 50,000, a frozen one
  // with 50,000 and one without a wallet, the sum is 50,000.
  const usable = cards.filter(card => cardStatus(card) === 'Active' && card.prepaid_enabled);
  const balance = usable.reduce((sum, card) => sum + Number(card.balance ?? 0), 0);
  // Without any points data the note speaks of the whole company.
  const scope = points?.scope === 'store' ? 'Points at this outlet' : 'Points across this company';
  // Label and note are translated here; the value must arrive formatted.
  const figure = (label: string, value: string, note: string) =>
    html`<div class="card"><span>${tr(label)}</span><strong>${value}</strong><small>${tr(note)}</small></div>`;
  // An empty value is passed on as it is, and detailList words it. Spending is formatted first, so
  // a zero shows as "Rp0" and not as missing.
  const details: Detail[] = [
    ['Name', member.name],
    ['Email', member.email],
    ['Phone', member.phone],
    ['Birthday', member.date_of_birth && birthday(member.date_of_birth)],
    ['Member since', member.joined_time && date(member.joined_time)],
    ['Total spending', money(Number(member.total_spend ?? 0))],
  ];
  return html`<header class="panel-head">
      <div><p class="eyebrow">${tr('My membership')}</p><h2 data-no-translate>${member.name}</h2>
        <p><span data-no-translate>${company?.name}</span> · <span data-no-translate>${member.level_name || tr('Member')}</span></p></div>
      <button type="button" class="button" data-membership="refresh">${tr('Refresh')}</button>
    </header>
    <div class="member-figures">
      ${raw(figure('Available points', number(Number(member.points_balance ?? 0)), scope))}
      ${raw(figure('Usable card balance', money(balance), 'From active cards accepted here'))}
    </div>
    <section class="member-cards"><h3>${tr('My member cards')}</h3>
      ${raw(cards.map(card => cardMarkup(card, company?.name, words)))}
      ${raw(!cards.length && html`<div class="card empty"><strong>${tr('No member card yet')}</strong><p>${tr('Your membership is active. A card is optional.')}</p></div>`)}
    </section>
    <section class="card"><h3>${tr('Membership details')}</h3>${raw(detailList(details, words))}</section>
    <div class="member-actions">
      ${raw(showManage && html`<button type="button" class="button primary" data-membership="manage">${tr('Coupons & optional cards')}</button>`)}
      <button type="button" class="button" data-membership="sign-out">${tr('Sign out')}</button>
    </div>
    <p class="quiet">${tr('Balances and benefits are managed by the store. Ask the cashier for changes or a top-up.')}</p>`;
}

/**
 * False is allowed so that a row can be written as a condition followed by its value.
 */
type Detail = [label: string, value: string | number | null | undefined | false];

function detailList(details: readonly Detail[], { tr }: Words): Markup {
  // Where there is little room, an e-mail address breaks before its host.
  const broken = (text: string) => raw(text.split(/(?=@)/).map(part => html`<wbr>${part}`));
  const rows = details.map(
    ([label, value]) =>
      html`<div><dt>${tr(label)}</dt><dd data-no-translate>${broken(String(value || tr('Not provided')))}</dd></div>`,
  );
  return html`<dl class="member-details">${raw(rows)}</dl>`;
}

function cardMarkup(card: PublicCard, company: string | undefined, words: Words): Markup {
  const { tr, money, number, date } = words;
  const { card_name, card_number, level, balance, prepaid_enabled, issued_time, outlet_names = [] } = card;
  const status = cardStatus(card);
  // A level that is no longer active counts as none: its name and its points multiplier both
  // disappear.
  const activeLevel = level?.active ? level : null;
  const value = money(Number(balance ?? 0));
  // Outlet names matter only when the card isn't accepted everywhere; an empty list gives an empty
  // text, which becomes "No active outlets" below.
  const outlets = card.all_company_outlets ? tr('All company outlets') : outlet_names.join(' · ');
  // The stored value and the multiplier are spread in from an empty or one-row list, so without
  // them there is no row at all instead of one that says "Not provided".
  const details: Detail[] = [
    ['Card number', card_number],
    ['Card status', tr(status)],
    ['Benefits', benefitText(card, words)],
    ...(prepaid_enabled ? [['Stored value', value] satisfies Detail] : []),
    ...(activeLevel ? [['Points multiplier', `${number(activeLevel.point_multiplier)}×`] satisfies Detail] : []),
    ['Accepted at', outlets || tr('No active outlets')],
    ['Issued on', issued_time && date(issued_time)],
  ];
  // Worked out for each card but shown only when its status isn't "Active". The second text covers
  // both inactive cards and those of other outlets.
  const warning = card.frozen
    ? 'This card is frozen. Contact the cashier for help.'
    : 'Card benefits and wallet payments are not available here.';
  return html`<article class="card">
    <div class="card-face${status !== 'Active' && ' unavailable'}" data-no-translate style="${faceStyle(card)}">
      <span>${company}</span><span>${tr(status)}</span>
      <b>${card_name}</b><span class="card-digits">${card_number}</span>
      <span>${activeLevel?.name ?? tr('Member card')}</span><strong>${prepaid_enabled ? value : tr('Membership')}</strong>
    </div>
    ${raw(status !== 'Active' && html`<p class="note warn">${tr(warning)}</p>`)}
    ${raw(detailList(details, words))}
  </article>`;
}

/**
 * Only the word "discount" is translated; the number is formatted apart from it, so 10 gives "10%
 * discount".
 */
function benefitText({ discount_type, discount_percent }: PublicCard, { tr, number }: Words): string {
  if (discount_type === 'percentage') return `${number(Number(discount_percent))}% ${tr('discount')}`;
  return tr(discount_type === 'member_price' ? 'Member pricing' : 'No card discount');
}

/**
 * The result goes into a style attribute, so the colours come from memberCardLook and not straight
 * from the card.
 */
function faceStyle(card: PublicCard): string {
  const { first, second, text } = memberCardLook(card);
  const design = String(card.design);
  // Any design other than "diagonal" or "split" gets the 115-degree slope.
  const turn = design === 'diagonal' ? '135deg' : '115deg';
  // Both colours of a split card stop at 50%, which gives a hard edge down the middle instead of a
  // blend.
  const background =
    design === 'split'
      ? `linear-gradient(90deg, ${first} 50%, ${second} 50%)`
      : `linear-gradient(${turn}, ${first}, ${second})`;
  return `background: ${background}; color: ${text}`;
}
