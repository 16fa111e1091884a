/*
 * Unpacks a change saved by a register and replays it as an ordinary request through the service's
 * own routes. The marks of its origin move from the body into headers, where `deviceWorkOf` looks
 * for them. When the replay succeeds and the register sent expected totals, differences are noted
 * in `changedTotals`, but the reply goes back unchanged.
 */
import type { Context } from 'hono';
import { AMOUNTS } from '../../src/offline/database/expected-totals';
import type { SyncOperation } from '../../src/offline/database/sync-operation';
import type { ExpectedTotals, Order } from '../../src/shared/records';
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
    };
    // The cookie goes along so that the replayed request runs under the same sign-in.
    const headers = new Headers({ Cookie: c.req.header('Cookie') ?? '', 'Content-Type': 'application/json' });
    for (const [name, value] of Object.entries(marks)) headers.set(`X-Nalvo-Offline-${name}`, String(value));
    const request = { method: command.method, headers, body: JSON.stringify(command.body) };
    const reply = await routes.request(command.path, request, { ...c.env, isCommand: true });
    if (!reply.ok || !command.expected) return reply;
    // A body can be read only once, so the totals come from a clone and the reply stays readable
    // for the register.
    const { data } = (await reply.clone().json()) as { data: Order & { source?: Order } };
    compareTotals(service, command.path, command.expected, data?.source ?? data);
    return reply;
  };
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
    // Amounts missing on either side are skipped. A difference below 0.005 counts as rounding:
    // 10.004 against 10 passes, 10.01 is noted.
    if (theirs === undefined || ours === undefined || Math.abs(Number(theirs) - Number(ours)) < 0.005) continue;
    changedTotals.push(`${what}: ${name} is ${ours}, the register had ${theirs}`);
  }
}
