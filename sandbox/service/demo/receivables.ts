import type { ReceivableAccount, Store } from '../../../src/shared/records';
import { firstId } from './catalog';
import type { MoreRows } from './more-rows';

/** Customers who pay at the end of the month. */
export const receivables: MoreRows = ({ outlets }) => ({
  receivables: outlets.flatMap(({ outlet }) => accountsOf(outlet).map(row => ({ ...row, store_id: outlet.id }))),
});

const accountsOf = (outlet: Store): ReceivableAccount[] => {
  const id = firstId(outlet, 100);
  const active = { status: 'active' };
  return [
    {
      id,
      name: 'PT Cakra Buana',
      account_type: 'business',
      balance: 1_250_000,
      available_credit: 3_750_000,
      ...active,
    },
    { id: id + 1, name: 'Studio Arunika', account_type: 'business', balance: 0, available_credit: null, ...active },
    {
      id: id + 2,
      name: 'Ibu Seruni',
      account_type: 'individual',
      balance: -40_000,
      available_credit: 540_000,
      ...active,
    },
    { id: id + 3, name: 'Warung Sebelah', account_type: 'business', balance: 900_000, available_credit: 0, ...active },
  ];
};
