/*
 * Answers requests for approval without asking anybody: no price token is given, menu values come
 * back as they were, and an action runs at once.
 */
import type { CartLine } from '../../shared/records';

export async function authorizePosLinePrice(
  _line: Partial<CartLine>,
  _price: number,
): Promise<{ token: string } | null> {
  return null;
}
export async function authorizePosMenuPrice<Values extends object>(
  _type: 'items' | 'combos',
  _id: number,
  values: Values,
): Promise<Values & { order_price_token?: string }> {
  return values;
}
export async function withOperationReason(
  _category: string,
  _title: string,
  _description: string,
  _details: object,
  act: () => unknown,
): Promise<unknown> {
  // An error in the action reaches the caller instead of `true`.
  await act();
  return true;
}
