type Rule = readonly [method: string, path: RegExp];

/**
 * The writes that the device may apply at once and send to the service later, in order; all others need the
 * service. Ids may be negative: the device made the record.
 */
export const offlineMutationRules: readonly Rule[] = [
  ['PUT', /^\/api\/(cashier-profile|receipt-profile)$/],
  ['POST', /^\/api\/resources\/reservations$/],
  ['PATCH', /^\/api\/resources\/reservations\/-?\d+$/],
  ['POST', /^\/api\/register-shifts$/],
  ['PATCH', /^\/api\/register-shifts\/-?\d+\/close$/],
  ['POST', /^\/api\/orders\/-?\d+\/(lines|fire-all|split|payments)$/],
  ['PATCH', /^\/api\/orders\/-?\d+(\/(lines|checkout-adjustments|status))?$/],
  ['PATCH', /^\/api\/kitchen\/orders\/-?\d+\/status$/],
  ['PATCH', /^\/api\/deliveries\/-?\d+$/],
  ['POST', /^\/api\/members\/-?\d+\/(gifts|topups)$/],
  ['PUT', /^\/api\/members\/-?\d+\/card$/],
  ['POST', /^\/api\/bookkeeping\/(expenses|entries)$/],
  ['POST', /^\/api\/pos\/bookkeeping\/entries$/],
  ['PATCH', /^\/api\/pos\/(items|combos)\/-?\d+\/prices$/],
  ['PATCH', /^\/api\/resources\/(items|toppings)\/-?\d+$/],
  ['POST', /^\/api\/seasonal-prices$/],
  ['PATCH', /^\/api\/seasonal-prices\/-?\d+$/],
  ['DELETE', /^\/api\/seasonal-prices\/-?\d+$/],
  ['POST', /^\/api\/promotions$/],
  ['PATCH', /^\/api\/promotions\/-?\d+$/],
];

/** Whether a write may wait on the device. Its query doesn't matter. */
export function offlineMutationAllowed(method: string, url: string): boolean {
  const path = pathOf(url);
  return (
    path !== undefined &&
    offlineMutationRules.some(([ruled, pattern]) => ruled === method.toUpperCase() && pattern.test(path))
  );
}

function pathOf(url: string): string | undefined {
  try {
    const { origin, pathname } = new URL(url, location.origin);
    return origin === location.origin ? pathname : undefined;
  } catch {
    return undefined;
  }
}
