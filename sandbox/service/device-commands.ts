import type { Context } from 'hono';
import { AMOUNTS } from '../../src/offline/database/expected-totals';
import type { SyncOperation } from '../../src/offline/database/sync-operation';
import type { ExpectedTotals, Order } from '../../src/shared/records';
import { agreeOn } from './agreed-totals';
import type { OrderRow } from './bills';
import { bodyFields } from './request-body';
import type { RequestContext, Routes, Service } from './service';

/** Does what the register would have asked for had it worked without a database: one address takes all changes. */
export function deviceCommands(service: Service, routes: Routes) {
  return async (c: Context<RequestContext>): Promise<Response> => {
    const command = (await bodyFields(c)) as unknown as SyncOperation;
    const marks = {
      'Operation-Id': command.operation_id,
      'Device-Id': command.device_id,
      'Store-Id': command.store_id,
      Sequence: command.sequence,
      'Captured-At': command.captured_at,
      // What was refused is set aside there, and may come again after later changes.
      'Any-Order': 1,
      ...(command.expected && { Served: 1 }),
    };
    const headers = new Headers({ Cookie: c.req.header('Cookie') ?? '', 'Content-Type': 'application/json' });
    for (const [name, value] of Object.entries(marks)) headers.set(`X-Nalvo-Offline-${name}`, String(value));
    const request = { method: command.method, headers, body: JSON.stringify(command.body) };
    const reply = await routes.request(command.path, request, c.env);
    if (!reply.ok || !command.expected) return reply;
    const { data, ...rest } = (await reply.clone().json()) as { data: Order & { source?: Order } };
    const told = data?.source ?? data;
    compareTotals(service, command.path, command.expected, told);
    const order = told && service.records.get<OrderRow>('orders', Number(told.id));
    const agreed = order && agreeOn(service, order, command.expected);
    if (!agreed || agreed === order) return reply;
    const news = { ...told, ...agreed };
    return c.json({ ...rest, data: data.source ? { ...data, source: news } : news }, reply.status as 200);
  };
}

/** Its register works from a menu of its own, and has sold this already. */
export function isServed({ req }: Context<RequestContext>): boolean {
  return !!req.header('X-Nalvo-Offline-Served');
}

/** Notes where the register came to something else: its cashier told the guest another price. */
export function compareTotals(
  { changedTotals }: Service,
  what: string,
  expected: ExpectedTotals | undefined,
  order: Partial<Order> | undefined,
): void {
  for (const name of AMOUNTS) {
    const [theirs, ours] = [expected?.[name], order?.[name]];
    if (theirs === undefined || ours === undefined || Math.abs(Number(theirs) - Number(ours)) < 0.005) continue;
    changedTotals.push(`${what}: ${name} is ${ours}, the register had ${theirs}`);
  }
}
