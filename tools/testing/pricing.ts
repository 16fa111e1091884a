/*
 * Loads the pricing scripts once, takes what they put on `globalThis` and hands it back only while
 * a `describe` that calls `usePricing` runs. Other tests in the same process thus don't find these
 * globals by accident.
 */
import { after, before } from 'node:test';
import '../../src/register/ticket/cart-lines.script';
import '../../src/register/ticket/charges/checkout-charges.script';
import '../../src/register/ticket/charges/table-charge-policy.script';
import '../../src/register/ticket/multi-menu/multi-menu-pricing.script';
import '../../src/register/ticket/prices/variant-pricing.script';

const NAMES = [
  'NalvoCartLines',
  'NalvoCheckoutCharges',
  'NalvoMultiMenuPricing',
  'NalvoTableCharges',
  'NalvoVariantPricing',
] as const;
/**
 * Kept here because an imported module runs only once: after `forget`, importing it again wouldn't
 * bring its global back.
 */
const modules = Object.fromEntries(NAMES.map(name => [name, globalThis[name]]));
forget();

/** The rules of prices that the main page loads, for the tests of the surrounding `describe`. */
export function usePricing(): void {
  before(() => void Object.assign(globalThis, modules));
  after(forget);
}

function forget(): void {
  for (const name of NAMES) Reflect.deleteProperty(globalThis, name);
}
