/*
 * Holds the demo's member cards, top-up plans, levels and spending tiers, and builds from a short
 * list of guests the members with their accounts and transactions. The tables are linked by id and
 * made in order: cards, then plans, then levels. `membership` walks through the guests, opens
 * their card accounts with `accountOf`, and then works backwards from each balance to a history
 * that ends there. Ids and times follow from a guest's place in the list, so inserting one in the
 * middle shifts all that come after.
 */
import { idr } from '../../../src/shared/money/rupiah';
import type {
  Member,
  MemberCardAccount,
  MemberCardLevel,
  MemberCardType,
  MemberTier,
  PointRules,
  PointTransaction,
  TopupPlan,
  WalletTransaction,
} from '../../../src/shared/records';
import { memberNumber } from '../member-book';
import type { Row } from './demo-business';
import { company } from './outlets';

const day = 86_400_000;

/**
 * At these rates 100_000 spent earns 10 points, and 10 points pay 5_000: five percent back, before
 * any multiplier.
 */
export const pointRules: PointRules = {
  accumulation_scope: 'company',
  earning_enabled: true,
  earn_spend_amount: 10_000,
  earn_points: 1,
  redemption_enabled: true,
  redeem_points: 10,
  redeem_amount: 5_000,
  max_redemption_percent: 50,
};

/**
 * `more` is spread last, so a card states only where it departs from these defaults.
 */
const card = (id: number, name: string, more: Partial<MemberCardType>): MemberCardType => ({
  id,
  name,
  active: true,
  store_ids: [],
  prepaid_enabled: true,
  online_signup_enabled: true,
  discount_type: 'none',
  discount_percent: 0,
  discount_scope: 'all',
  discount_item_ids: [],
  discount_combo_ids: [],
  design: 'gradient',
  primary_color: '#0969b5',
  secondary_color: '#173b57',
  text_color: '#ffffff',
  update_time: 0,
  ...more,
});

/**
 * The keys are what guests, plans and levels use to name a card; the ids inside are what the
 * records store.
 */
export const cardTypes = {
  nusantara: card(1, 'Kartu Nusantara', { discount_type: 'member_price' }),
  emas: card(2, 'Kartu Emas', {
    discount_type: 'percentage',
    discount_percent: 10,
    online_signup_enabled: false,
    design: 'wave',
    primary_color: '#8a5a00',
    secondary_color: '#c99a2e',
  }),
  kemang: card(3, 'Kartu Tetangga Kemang', {
    store_ids: [2],
    prepaid_enabled: false,
    design: 'solid',
    primary_color: '#0f766e',
    secondary_color: '#0f766e',
  }),
};

/**
 * Taken from the table itself, so a misspelt card in a plan or with a guest doesn't compile.
 */
type CardName = keyof typeof cardTypes;

/**
 * The level is passed as a bare id, because levels are built from the plans and don't exist yet at
 * this point. Nothing checks that id: it has to agree with `cardLevels` by hand.
 */
const plan = (id: number, pay: number, credit: number, points: number, cards: CardName[], level?: number) =>
  ({
    id,
    company_id: company.id,
    name: `Top up ${idr(pay)}`,
    pay_amount: pay,
    credit_amount: credit,
    bonus_points: points,
    card_type_ids: cards.map(name => cardTypes[name].id),
    card_names: cards.map(name => cardTypes[name].name),
    qualifying_level_id: level ?? null,
    active: true,
  }) satisfies TopupPlan & Row;

/**
 * The order matters twice. `level` finds plan n at position n - 1, and `historyOf` takes the first
 * plan with enough credit, so ids must run from 1 without gaps and credits must rise.
 */
export const topupPlans = [
  plan(1, 100_000, 100_000, 0, ['nusantara', 'emas']),
  plan(2, 250_000, 265_000, 10, ['nusantara', 'emas']),
  plan(3, 500_000, 550_000, 25, ['nusantara'], 1),
  plan(4, 1_000_000, 1_150_000, 60, ['emas'], 2),
];

const level = (id: number, name: string, type: CardName, planId: number, point_multiplier: number) =>
  ({
    id,
    company_id: company.id,
    name,
    card_type_id: cardTypes[type].id,
    card_name: cardTypes[type].name,
    qualifying_topup_plan_id: planId,
    qualifying_topup_plan_name: topupPlans[planId - 1]!.name,
    point_multiplier,
    active: true,
  }) satisfies MemberCardLevel & Row;

/**
 * Each level points back at the plan that names it: level 1 at plan 3, level 2 at plan 4. Change
 * both sides together.
 */
export const cardLevels = [level(1, 'Sahabat', 'nusantara', 3, 1.5), level(2, 'Keluarga', 'emas', 4, 2)];

/** The older tiers, which members reach by what they spend. */
export const tiers = [
  { id: 1, company_id: company.id, name: 'Perunggu', minimum_spend: 500_000, point_multiplier: 1 },
  { id: 2, company_id: company.id, name: 'Perak', minimum_spend: 2_500_000, point_multiplier: 1.25 },
  { id: 3, company_id: company.id, name: 'Emas', minimum_spend: 7_500_000, point_multiplier: 1.5 },
] satisfies (MemberTier & Row)[];

interface Guest {
  name: string;
  /** Made from the name when missing; a member of the staff has the same one at work. */
  email?: string;
  /** Month and day; "today" keeps one birthday to celebrate. */
  born: string;
  /**
   * The balance on each card. The first card listed becomes the member's main one and supplies the
   * discount, so the order of the keys counts.
   */
  cards?: Partial<Record<CardName, number>>;
  /**
   * With 0 points the guest gets no point transaction at all.
   */
  points: number;
  /**
   * Decides the tier; below 500_000 there is none.
   */
  spent: number;
  inactive?: true;
  /**
   * Applies to all cards of this guest, not to a single one.
   */
  frozen?: true;
}

// biome-ignore format: one member a line
const guests: Guest[] = [
  { name: 'Anjani Kemuning', born: '1991-04-12', cards: { nusantara: 185_000 }, points: 214, spent: 3_140_000 },
  { name: 'Bima Telaga', born: '1986-11-30', cards: { emas: 742_000 }, points: 586, spent: 9_875_000 },
  { name: 'Citra Pelangi', born: 'today', cards: { nusantara: 64_000 }, points: 92, spent: 1_210_000 },
  { name: 'Damar Senja', born: '1998-02-03', cards: { nusantara: 0 }, points: 31, spent: 412_000 },
  { name: 'Elok Samudera', born: '1979-08-17', cards: { emas: 1_020_000, kemang: 0 }, points: 803, spent: 14_300_000 },
  { name: 'Fajar Rimba', born: '1994-06-21', cards: { nusantara: 250_000 }, points: 145, spent: 2_050_000 },
  { name: 'Gita Embun', born: '2001-01-09', points: 12, spent: 168_000 },
  { name: 'Hasan Muara', born: '1983-09-25', cards: { kemang: 0 }, points: 77, spent: 1_033_000 },
  { name: 'Indah Cakrawala', born: '1990-12-05', cards: { nusantara: 415_000 }, points: 268, spent: 4_420_000 },
  { name: 'Jaka Belantara', born: '1975-03-14', cards: { emas: 96_000 }, points: 340, spent: 6_150_000, frozen: true },
  { name: 'Kirana Halimun', born: '1996-07-28', cards: { nusantara: 37_000 }, points: 58, spent: 790_000 },
  { name: 'Laras Gerimis', born: '1988-10-11', cards: { nusantara: 120_000, kemang: 0 }, points: 121, spent: 1_770_000 },
  { name: 'Mahesa Pasir', born: '1993-05-02', points: 4, spent: 52_000 },
  { name: 'Nirmala Kabut', born: '1999-04-30', cards: { nusantara: 88_000 }, points: 66, spent: 905_000 },
  { name: 'Oka Terumbu', born: '1981-01-22', cards: { emas: 510_000 }, points: 452, spent: 7_980_000 },
  { name: 'Panji Savana', born: '1992-08-08', cards: { nusantara: 0 }, points: 19, spent: 260_000 },
  { name: 'Ratih Melur', born: '1985-02-19', cards: { kemang: 0 }, points: 103, spent: 1_390_000 },
  { name: 'Surya Lembah', born: '1978-12-24', cards: { nusantara: 330_000 }, points: 297, spent: 4_880_000 },
  { name: 'Tirta Jingga', born: '2000-09-16', points: 8, spent: 110_000 },
  { name: 'Utari Kelana', born: '1995-11-07', cards: { nusantara: 55_000 }, points: 49, spent: 640_000 },
  { name: 'Vina Purnama', born: '1997-03-26', cards: { nusantara: 142_000 }, points: 87, spent: 1_150_000 },
  { name: 'Wisnu Arus', born: '1984-06-13', cards: { emas: 0 }, points: 0, spent: 2_310_000, inactive: true },
  { name: 'Yasmin Fajarwati', born: '1989-07-04', cards: { nusantara: 205_000 }, points: 176, spent: 2_640_000 },
  { name: 'Zulfan Tanjung', born: '1987-05-29', cards: { nusantara: 73_000 }, points: 95, spent: 1_300_000 },
  { name: 'Dewi Anggrek', email: 'dewi@kopinusantara.example', born: '1990-05-18', cards: { emas: 430_000 }, points: 512, spent: 5_260_000 },
];

/** Somebody from the staff is also a customer of this shop, which has no menu online. */
export const bookshop = {
  id: 2,
  public_id: 'toko-buku-lentera',
  brand_name: 'Toko Buku Lentera',
  business_type: 'retail',
  create_time: Date.UTC(2025, 0, 15),
};
/**
 * The id lies far above those of the guests, which count up from 1. It is also the id of this
 * member's point transaction, so it must not meet one of theirs.
 */
export const bookshopMember = {
  id: 900,
  company_id: bookshop.id,
  public_id: 'member-900',
  name: 'Dewi Anggrek',
  phone: '+62 21 5550 1900',
  email: 'dewi@kopinusantara.example',
  active: true,
  points_balance: 40,
} satisfies Member & Row;

export interface Membership {
  members: (Member & Row)[];
  walletTransactions: (WalletTransaction & Row)[];
  pointTransactions: (PointTransaction & Row)[];
}

/** The members, and a history that leads to what they have now. */
export function membership(now: number): Membership {
  // The bookshop's member adds a point transaction here but is not put among `members`, which are
  // all of the demo company.
  const all: Membership = { members: [], walletTransactions: [], pointTransactions: [pointsOf(bookshopMember, now)] };
  guests.forEach((guest, index) => {
    const id = index + 1;
    // Later guests joined earlier: the first 53 days ago, the 25th 365 days ago.
    const create_time = now - (40 + id * 13) * day;
    // Account ids are ten times the member's id plus the position, so guest 5 with two cards has
    // accounts 50 and 51. This leaves room for ten cards each.
    const cards = Object.entries(guest.cards ?? {}).map(([name, balance], position) => ({
      ...accountOf(id * 10 + position, id, name as CardName, balance, guest.frozen),
      issued_time: create_time,
    }));
    // The last tier that is reached is the highest one, which holds only while `tiers` is sorted
    // by rising spend. A guest with 3_140_000 passes the first two and gets the second.
    const tier = tiers.filter(({ minimum_spend }) => guest.spent >= minimum_spend).at(-1);
    // Undefined for a guest without a card, whose discount fields then fall back to none, 0 and
    // empty lists.
    const type = Object.values(cardTypes).find(type => type.id === cards[0]?.card_type_id);
    all.members.push({
      id,
      company_id: company.id,
      store_id: null,
      public_id: `member-${id}`,
      member_number: memberNumber(id),
      create_time,
      name: guest.name,
      phone: `+62 21 5550 1${String(id).padStart(3, '0')}`,
      email: guest.email ?? `${guest.name.toLowerCase().replace(' ', '.')}@contoh.example`,
      date_of_birth: guest.born === 'today' ? birthday(now) : guest.born,
      active: !guest.inactive,
      points_balance: guest.points,
      available_points: guest.points,
      stored_value_balance: cards.reduce((sum, card) => sum + card.balance, 0),
      total_spend: guest.spent,
      level_id: tier?.id ?? null,
      level_multiplier: tier?.point_multiplier ?? null,
      member_cards: cards,
      member_card: cards[0] ?? null,
      card_discount_type: type?.discount_type ?? 'none',
      card_discount_percent: type?.discount_percent ?? 0,
      card_discount_scope: type?.discount_scope ?? 'all',
      card_discount_item_ids: type?.discount_item_ids ?? [],
      card_discount_combo_ids: type?.discount_combo_ids ?? [],
    });
    // The top-up lies id + 3 days back and the payment follows two days later, so even for guest 1
    // both are past, at 4 and 2 days ago. Both also come after the day the member joined.
    for (const card of cards) all.walletTransactions.push(...historyOf(card, now - (id + 3) * day));
    if (guest.points) all.pointTransactions.push(pointsOf(all.members.at(-1)!, now));
  });
  return all;
}

/**
 * One transaction brings the whole balance, so amount and balance afterwards agree. It reuses the
 * member's id, which allows one such row for each member. The remainder keeps the age below 100
 * days: member 7 earned a week ago, member 900 just now.
 */
function pointsOf({ id, company_id, points_balance = 0 }: Member & Row, now: number): PointTransaction & Row {
  return {
    id,
    company_id: company_id!,
    member_id: id,
    create_time: now - (id % 100) * day,
    transaction_type: 'earn',
    points: points_balance,
    balance_after: points_balance,
    order_number: null,
    reference: null,
  };
}

function accountOf(id: number, member_id: number, name: CardName, balance: number, frozen = false): MemberCardAccount {
  const type = cardTypes[name];
  // From 400_000 on, an account shows the level of its card type: 415_000 on the first card gives
  // level 1, 330_000 gives none. The third type has no level, so its accounts store null whatever
  // they hold.
  const level = balance >= 400_000 ? cardLevels.find(level => level.card_type_id === type.id) : undefined;
  return {
    id,
    member_id,
    card_type_id: type.id,
    card_name: type.name,
    card_number: `8800${type.id}${String(id).padStart(6, '0')}`,
    balance,
    active: true,
    eligible: true,
    frozen,
    prepaid_enabled: type.prepaid_enabled,
    level: level ?? null,
    discount_type: type.discount_type,
    discount_percent: type.discount_percent,
    design: type.design,
    primary_color: type.primary_color,
    secondary_color: type.secondary_color,
    text_color: type.text_color,
  };
}

/** One top-up, and what was spent of it since. */
function historyOf(card: MemberCardAccount, time: number): Membership['walletTransactions'] {
  // The smallest plan that covers the balance: 185_000 takes the second one, with a credit of
  // 265_000, and leaves 80_000 as spent. A balance above the largest credit, 1_150_000, finds no
  // plan and makes the function throw.
  const plan = topupPlans.find(plan => plan.credit_amount >= card.balance)!;
  if (!card.prepaid_enabled) return [];
  const shared = { company_id: company.id, store_id: 1, member_id: card.member_id, member_card_account_id: card.id };
  const spent = plan.credit_amount - card.balance;
  // Twice the account's id for the top-up and one more for the payment, so account 10 gets 20 and
  // 21 and no two accounts share a number.
  const topup = {
    ...shared,
    id: card.id * 2,
    create_time: time,
    transaction_type: 'topup',
    amount: plan.credit_amount,
    paid_amount: plan.pay_amount,
    balance_after: plan.credit_amount,
    tender_method: 'qris',
    payment_method_name: 'QRIS',
    public_id: `TOP-${card.id * 2}`,
    // Nobody noted at that time which points came with it.
    bonus_points_snapshot: plan.bonus_points ? null : 0,
    order_number: null,
    reference: plan.name,
  };
  // A balance equal to the plan's credit means nothing was spent, and a payment of zero is not
  // recorded.
  if (!spent) return [topup];
  return [
    topup,
    {
      ...shared,
      id: card.id * 2 + 1,
      create_time: time + 2 * day,
      transaction_type: 'payment',
      amount: -spent,
      paid_amount: null,
      balance_after: card.balance,
      payment_method_name: 'Member Card',
      order_number: null,
      reference: null,
    },
  ];
}

/** The day of the year that it is in Jakarta. */
function birthday(now: number): string {
  // The `en-CA` format puts year, month and day in that order with dashes, so cutting four
  // characters removes just the year. The time zone matters because the day in Jakarta begins
  // seven hours before that in UTC. The year put in instead is a leap year, so every day of the
  // calendar exists in it.
  const today = new Intl.DateTimeFormat('en-CA', { timeZone: 'Asia/Jakarta' }).format(now);
  return today.endsWith('02-29') ? '1992-02-29' : `1992${today.slice(4)}`;
}
