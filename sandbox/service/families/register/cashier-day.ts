import type { Context } from 'hono';
import type { BookkeepingEntry, ExpenseType } from '../../../../src/shared/records';
import { requireStore } from '../../access';
import type { Row } from '../../demo/demo-business';
import { deviceWorkOf, noteMade, serviceId } from '../../device-work';
import { bodyFields } from '../../request-body';
import { type Family, newRoutes, type RequestContext } from '../../service';
import { notFound, ServiceError } from '../../service-error';

/** What cashiers keep beside the bills: their shifts and the outlet's small books. */
export const cashierDay: Family = service => {
  const { records, now } = service;
  const record = async (c: Context<RequestContext>, type: string) => {
    const { user } = c.var.account;
    const fields = await bodyFields(c);
    const store_id = requireStore(c.var.account, fields.store_id ?? c.req.header('X-Nalvo-Offline-Store-Id'));
    const own = { store_id, company_id: user.company_id, staff_id: user.id, staff_name: user.name };
    return c.json({ data: records.create(type, { ...fields, ...own }) }, 201);
  };
  return newRoutes()
    .get('/api/register-shifts', c => {
      const store = requireStore(c.var.account, c.req.query('store_id'));
      return c.json({ data: records.list('register-shifts', { store, sort: '-id' }) });
    })
    .post('/api/register-shifts', async c => {
      const { user } = c.var.account;
      const { store_id, opening_cash } = await bodyFields(c);
      const store = requireStore(c.var.account, store_id ?? c.req.header('X-Nalvo-Offline-Store-Id'));
      if (records.count('register-shifts', { store, where: { operator_id: user.id, end_time: null } }))
        throw new ServiceError(409, 'REGISTER_SHIFT_ALREADY_OPEN', 'End the current register shift first.');
      const work = deviceWorkOf(c);
      const shift = records.create('register-shifts', {
        store_id: store,
        company_id: user.company_id,
        operator_id: user.id,
        operator_name: user.name,
        status: 'open',
        opening_cash: Number(opening_cash ?? 0),
        start_time: work?.capturedAt ?? now(),
        end_time: null,
        offline_mutation_id: work?.operationId,
      });
      noteMade(service, c, 'register-shifts', shift.id);
      return c.json({ data: shift }, 201);
    })
    .patch('/api/register-shifts/:id{-?\\d+}/close', async c => {
      const { counted_cash, closing_cash, note = '' } = await bodyFields(c);
      const shift = records.get('register-shifts', serviceId(service, c, 'register-shifts', Number(c.req.param('id'))));
      if (!shift || !requireStore(c.var.account, shift.store_id)) throw notFound('This shift');
      const counted = Number(counted_cash ?? closing_cash ?? 0);
      const end_time = deviceWorkOf(c)?.capturedAt ?? now();
      return c.json({ data: records.change('register-shifts', shift, { counted_cash: counted, note, end_time }) });
    })
    .on('GET', ['/api/bookkeeping', '/api/pos/bookkeeping'], c => {
      const store = requireStore(c.var.account, c.req.query('store_id'));
      const entries = records.list<BookkeepingEntry & Row>('bookkeeping-entries', { store, sort: '-id' });
      const sum = (type: string) =>
        entries
          .filter(({ entry_type }) => entry_type === type)
          .reduce((total, { amount }) => total + Number(amount), 0);
      const summary = { income: sum('income'), expenditure: sum('expenditure') };
      return c.json({
        data: {
          entries,
          categories: [],
          expenses: records.list<ExpenseType & Row>('expense-types', { store }),
          payment_methods: records.get('payment-methods', store ?? 0)?.methods ?? [],
          summary: { ...summary, net: summary.income - summary.expenditure },
        },
      });
    })
    .on('POST', ['/api/bookkeeping/entries', '/api/pos/bookkeeping/entries'], c => record(c, 'bookkeeping-entries'))
    .post('/api/bookkeeping/expenses', c => record(c, 'expense-types'));
};
