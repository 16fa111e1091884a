import { money } from '../../shared/money/money';
import type { PointRules, SalesRules } from '../../shared/records';
import type { ReplyTo, SentTo } from '../../shared/requests/service';
import { api } from '../../shell/request/request';
import { save } from '../../shell/request/save';
import { state } from '../../shell/state';
import { tr } from '../../shell/texts/language';

/** By what an outlet's bills and points are counted. */
export interface CountingRules {
  sales: SalesRules;
  points: Partial<PointRules>;
}

interface Setting<Rules> {
  shown: (rules: Rules) => unknown;
  change: (value: unknown, rules: Rules) => Partial<Rules>;
}

const OF_SALES: Record<string, Setting<SalesRules>> = {
  'sales.tax_enabled': {
    shown: ({ tax_enabled }) => tax_enabled !== false,
    change: value => ({ tax_enabled: !!value }),
  },
  'sales.calculation_order': {
    shown: ({ tax_before_discount }) => (tax_before_discount ? 'tax_before_discount' : 'discount_before_tax'),
    change: value => ({ tax_before_discount: value === 'tax_before_discount' }),
  },
};

export const OF_POINTS: Record<string, Setting<Partial<PointRules>>> = {
  'member.points_earning_enabled': {
    shown: ({ earning_enabled }) => !!earning_enabled,
    change: value => ({ earning_enabled: !!value }),
  },
  'member.points_redemption_enabled': {
    shown: ({ redemption_enabled }) => !!redemption_enabled,
    change: value => ({ redemption_enabled: !!value }),
  },
  'member.earn_percent': {
    shown: rules => Number(earnedPercent(rules).toFixed(4)),
    change: (value, rules) => earning(Number(value), pointValue(rules)),
  },
  'member.point_value': {
    shown: rules => Number(pointValue(rules).toFixed(4)),
    change: (value, rules) => ({
      ...earning(earnedPercent(rules), Number(value)),
      redeem_points: 1,
      redeem_amount: Number(value),
    }),
  },
};

/** What an outlet counts by that has never chosen. */
const FIRST_POINTS: PointRules = {
  accumulation_scope: 'company',
  earning_enabled: false,
  earn_spend_amount: 100,
  earn_points: 10,
  redemption_enabled: false,
  redeem_points: 1,
  redeem_amount: 1,
  max_redemption_percent: 100,
};

function pointValue({ redeem_amount = 0, redeem_points = 0 }: Partial<PointRules>): number {
  return redeem_points > 0 ? redeem_amount / redeem_points : 0;
}

/** What a guest gets back of a bill: a point of Rp500 for every Rp10.000 is 5%. */
function earnedPercent(rules: Partial<PointRules>): number {
  const { earn_points = 0, earn_spend_amount = 0 } = rules;
  return earn_spend_amount > 0 ? (earn_points / earn_spend_amount) * (pointValue(rules) || 1) * 100 : 0;
}

/** Only whole steps earn points, so they are as small as they can be, and never a cent longer than the percentage says. */
function earning(percent: number, value: number): Partial<PointRules> {
  const ofHundred = percent / (value || 1);
  return ofHundred > 0 && ofHundred < 1
    ? { earn_spend_amount: Math.floor((100 / ofHundred) * 100 + 1e-6) / 100, earn_points: 1 }
    : { earn_spend_amount: 100, earn_points: money(ofHundred) };
}

export async function readCountingRules(): Promise<CountingRules> {
  const { storeId } = state;
  // The overview opens without an outlet too.
  if (!storeId) return { sales: {}, points: FIRST_POINTS };
  const [sales, points] = await Promise.all([readSales(storeId), readPoints(storeId)]);
  return { sales, points };
}

/** All that the service takes back; it may tell more. */
async function readSales(storeId: number | null): Promise<SalesRules> {
  const query = `store_id=${storeId}&_=${Date.now()}`;
  const { rules } = (await api<ReplyTo<'GET /api/sales-settings'>>(`/api/sales-settings?${query}`)).data;
  const { tax_enabled, extra_fee_enabled, tax_on_item, tax_before_discount, exclude_delivery_from_tax } = rules;
  const { closing_day, daily_closing_time, daily_settlement_enabled } = rules;
  const { discount_all_enabled, member_balance_email_enabled } = rules;
  const taxes = { tax_enabled, extra_fee_enabled, tax_on_item, tax_before_discount, exclude_delivery_from_tax };
  const closing = { closing_day, daily_closing_time, daily_settlement_enabled };
  return { ...taxes, ...closing, discount_all_enabled, member_balance_email_enabled };
}

async function readPoints(storeId: number | null): Promise<PointRules> {
  const address = `/api/member-points-settings?store_id=${storeId}`;
  const { data } = await api<ReplyTo<'GET /api/member-points-settings'>>(address, { cache: 'no-store' });
  const rules = { ...FIRST_POINTS, ...data };
  const { accumulation_scope, earning_enabled, earn_spend_amount, earn_points } = rules;
  const { redemption_enabled, redeem_points, redeem_amount, max_redemption_percent } = rules;
  const earned = { accumulation_scope, earning_enabled, earn_spend_amount, earn_points };
  return { ...earned, redemption_enabled, redeem_points, redeem_amount, max_redemption_percent };
}

/** The settings that say the same as these rules, under their names. */
export function settingsOf({ sales, points }: CountingRules): Record<string, unknown> {
  return Object.fromEntries([
    ...Object.entries(OF_SALES).map(([name, { shown }]) => [name, shown(sales)]),
    ...Object.entries(OF_POINTS).map(([name, { shown }]) => [name, shown(points)]),
  ]);
}

export function isCountingRule(name: string): boolean {
  return name in OF_SALES || name in OF_POINTS;
}

/** Changes the rule that a setting of this outlet stands for, in the rules as they are by now. */
export async function changeCountingRule(name: string, value: unknown, store_id: number | null): Promise<void> {
  const done = tr('Setting saved.');
  if (OF_SALES[name]) {
    const before = await readSales(store_id);
    const rules = { ...before, ...OF_SALES[name].change(value, before) };
    const fields: SentTo<'PUT /api/sales-settings'> = { store_id, rules };
    await save('/api/sales-settings', { method: 'PUT', fields, done });
  } else if (OF_POINTS[name]) {
    const before = await readPoints(store_id);
    const rules = { ...before, ...OF_POINTS[name].change(value, before) };
    // All of a bill, unless somebody has said how much.
    if (rules.redemption_enabled) rules.max_redemption_percent ||= 100;
    const fields: SentTo<'PUT /api/member-points-settings'> = { store_id, rules };
    await save('/api/member-points-settings', { method: 'PUT', fields, done });
  }
}
