/*
 * Splits the enabled payment methods into direct tiles and the rest, which share a list.
 */
import type { PaymentMethod } from '../../../shared/records';

const PRIMARY_KEYS = ['cash', 'member_card', 'transfer', 'qris', 'card'];
/** Reached by tiles of their own. */
const NOT_LISTED: PaymentMethod['type'][] = ['points', 'free', 'member_card'];

export interface MethodGroups {
  /** One tile each. */
  primary: PaymentMethod[];
  /** In a list behind one tile. */
  other: PaymentMethod[];
}

export function methodGroups(methods: readonly PaymentMethod[]): MethodGroups {
  const enabled = methods.filter(method => method.enabled);
  // Tiles follow the order of `PRIMARY_KEYS`, not that of `methods`. A key without an enabled
  // method becomes an empty array, which `flatMap` drops, so no gap is left.
  return {
    primary: PRIMARY_KEYS.flatMap(key => enabled.find(method => method.key === key) ?? []),
    other: listedMethods(enabled).filter(({ key }) => !PRIMARY_KEYS.includes(key)),
  };
}

export function listedMethods(methods: readonly PaymentMethod[]): PaymentMethod[] {
  return methods.filter(({ enabled, type }) => enabled && !NOT_LISTED.includes(type));
}
