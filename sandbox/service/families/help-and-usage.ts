import { type Family, newRoutes } from '../service';

/** Which help each person wants, and what the pages tell of their use. */
export const helpAndUsage: Family = ({ values }) =>
  newRoutes()
    .get('/api/tutorial', c => {
      const { id } = c.var.account.user;
      return c.json({ data: { user_id: id, ...values.get<object>('help', id) } });
    })
    .put('/api/tutorial', async c => {
      const { id } = c.var.account.user;
      values.set('help', id, { ...values.get<object>('help', id), ...(await c.req.json<object>()) });
      return c.json({ data: { user_id: id, ...values.get<object>('help', id) } });
    })
    .post('/api/usage', c => c.body(null, 201));
