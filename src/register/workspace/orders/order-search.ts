import { isNumberOnTicket } from '../../../shared/bills';
import type { Order } from '../../../shared/records';
import { state } from '../../../shell/state';
import { cashierDisplayOrderNumber } from './order-number';

/** What to ask the service for: it doesn't know the numbers that tablets print for what they haven't sent yet. */
export function searchAtService(search: string): string {
  const bill = state.posData?.orders.find(order => isNumberOnTicket(order, search));
  if (bill || !/[0-9a-f]{6}$/i.test(search.trim())) return bill?.order_number ?? search;
  // A paid one is no longer at hand, but its receipt names both.
  const isOf = ({ kitchenNumber = '' }: { kitchenNumber?: string | undefined }) =>
    kitchenNumber.toLowerCase().endsWith(search.trim().toLowerCase());
  return globalThis.NalvoPrint?.list().find(isOf)?.orderNumber || search;
}

/** Whether an order is what somebody looks for; `search` is in lower case. */
export function cashierOrderMatchesSearch(order: Order, search: string): boolean {
  if (!search || isNumberOnTicket(order, search)) return true;
  // The second and third stand on the paper of another register, or in the office.
  const numbers = [order.order_number, order.local_order_number, order.server_order_number].filter(Boolean);
  const shown = numbers.map(order_number => cashierDisplayOrderNumber({ ...order, order_number: order_number! }));
  const { table_names, table_name, member_name, staff_name, status, sales_type_name } = order;
  const tables = table_names ? table_names.join(' ') : table_name;
  return [
    ...numbers,
    ...shown.flatMap(number => [` No.${number}`, ` Order No.${number}`]),
    tables,
    member_name,
    staff_name,
    status,
    sales_type_name,
  ]
    .map(text => text ?? '')
    .join(' ')
    .toLowerCase()
    .includes(search);
}
