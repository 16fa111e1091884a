import type { LocalPosActions } from '../../../../../src/bridge/bridge-records';
import { shiftSummary } from '../../../../../src/shared/shifts/shift-summary';
import { orderHistory } from '../../../../replies/order-history';
import { registerWork } from '../work-queue';
import { workingOrders } from './database';

type Asked<Action extends keyof LocalPosActions> = LocalPosActions[Action][0];

const allOrders = async () => Object.values((await registerWork.read()).databaseOrders).map(({ order }) => order);

/** What screens read of the orders in the register's database. */
export const orderReads = {
  watermark: async () => ({ revision: (await registerWork.read()).watermark }),
  order: async ({ id }: Asked<'order'>) => ({
    order: (await registerWork.read()).databaseOrders[String(id)]?.order ?? null,
  }),
  orders: async ({ offset, limit }: Asked<'orders'>) => ({
    orders: workingOrders(await registerWork.read()).slice(offset, offset + limit),
  }),
  history: async ({ query }: Asked<'history'>) => orderHistory(await allOrders(), query),
  'shift-summary': async ({ start, end, operatorId }: Asked<'shift-summary'>) => ({
    data: { ...shiftSummary({ orders: await allOrders() }, { start, end, operatorId }), local_only: true },
  }),
};
