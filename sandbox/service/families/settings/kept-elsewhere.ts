/*
 * Translates between settings addressed as scope.key and the rules of two other records, sales
 * settings and member points. Each address has a pair of functions, one to read its value out of
 * the rules and one to turn a new value into the fields to change. Sales rules are found by outlet
 * but point rules by company, so a points setting changed for one outlet holds for the whole
 * company. An address in neither table is reported back as false, with nothing written.
 */
import type { PointRules, SalesSettings } from '../../../../src/shared/records';
import type { Row } from '../../demo/demo-business';
import { type PointRulesRow, pointRulesOf } from '../../member-book';
import type { Service } from '../../service';
import type { Fields } from '../../store/records';

interface Place {
  store_id: number;
  company_id: number;
}

/** A setting whose value stands in a page of its own: both show and change the same. */
interface Shared<Rules> {
  read: (rules: Rules) => unknown;
  change: (value: unknown) => Partial<Rules>;
}

/**
 * Only these four values switch a setting off; anything else counts as on.
 */
const isOn = (value: unknown) => value !== false && value !== 0 && value !== null && value !== '';

const OF_SALES: Record<string, Shared<SalesSettings['rules']>> = {
  'sales.tax_enabled': {
    // Tax counts as on when the rules say nothing, unlike the two points switches below, which are
    // off until set.
    read: ({ tax_enabled }) => tax_enabled !== false,
    change: value => ({ tax_enabled: isOn(value) }),
  },
  'sales.calculation_order': {
    read: ({ tax_before_discount }) => (tax_before_discount ? 'tax_before_discount' : 'discount_before_tax'),
    change: value => ({ tax_before_discount: value === 'tax_before_discount' }),
  },
};

/** A percentage of the bill, and what each point is worth, are the same two ratios with fewer words. */
const OF_POINTS: Record<string, Shared<Partial<PointRules>>> = {
  'member.points_earning_enabled': {
    read: ({ earning_enabled }) => !!earning_enabled,
    change: value => ({ earning_enabled: isOn(value) }),
  },
  'member.points_redemption_enabled': {
    read: ({ redemption_enabled }) => !!redemption_enabled,
    change: value => ({ redemption_enabled: isOn(value) }),
  },
  'member.earn_percent': {
    // Rules of 1 point for each 40 spent read as 2.5 percent. Writing 2.5 back stores 2.5 points
    // for each 100: other numbers, the same ratio.
    read: ({ earn_points, earn_spend_amount }) => ratio(earn_points, earn_spend_amount, 100),
    change: value => ({ earn_spend_amount: 100, earn_points: Number(value) || 0 }),
  },
  'member.point_value': {
    read: ({ redeem_amount, redeem_points }) => ratio(redeem_amount, redeem_points, 1),
    // The value is always stored for a single point, and text that is no number becomes 0.
    change: value => ({ redeem_points: 1, redeem_amount: Number(value) || 0 }),
  },
};

function ratio(amount = 0, of = 0, times: number): number {
  // A zero or missing base gives 0 instead of a division by zero. Four decimals are kept, so 1 of
  // 3 times 100 gives 33.3333.
  return of > 0 ? Number(((amount / of) * times).toFixed(4)) : 0;
}

export function settingsKeptElsewhere(
  service: Service,
  { store_id, company_id }: Place,
): [address: string, value: unknown][] {
  // Without a record the rules are empty, and each read function has to cope with missing fields.
  const sales = service.records.get<SalesSettings & Row>('sales-settings', store_id)?.rules ?? {};
  const points = pointRulesOf(service, { company_id }) ?? {};
  return [
    ...Object.entries(OF_SALES).map(([address, { read }]): [string, unknown] => [address, read(sales)]),
    ...Object.entries(OF_POINTS).map(([address, { read }]): [string, unknown] => [address, read(points)]),
  ];
}

/** False for a setting that is kept with the others. */
export function changeElsewhere(
  service: Service,
  { store_id, company_id }: Place,
  address: string,
  value: unknown,
): boolean {
  const { records } = service;
  const lay = (type: string, id: number, change: Fields) => {
    // An outlet or company without such a record gets a bare row to start from.
    const row = records.get<Row & { rules?: Fields }>(type, id) ?? { id, company_id, update_time: 0 };
    // The old rules are spread first, so that fields the change does not name survive it.
    records.change(type, row, { rules: { ...(row as { rules?: Fields }).rules, ...change } });
  };
  if (OF_SALES[address]) lay('sales-settings', store_id, OF_SALES[address].change(value));
  else if (OF_POINTS[address]) {
    // Starts from the rules in force and not just the stored ones, so the check below sees the
    // redemption switch whichever points setting is being changed.
    const rules = { ...pointRulesOf(service, { company_id }), ...OF_POINTS[address].change(value) };
    // All of a bill, unless somebody has said how much.
    if (rules.redemption_enabled && !rules.max_redemption_percent) rules.max_redemption_percent = 100;
    lay('member-points-settings', company_id, rules satisfies Partial<PointRulesRow['rules']>);
  } else return false;
  // True tells the caller that the value has found its place and need not be stored again.
  return true;
}
