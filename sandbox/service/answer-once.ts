/*
 * Lets a change that a device saved take effect once: the first successful reply is kept and given
 * again to repeats. Requests without device work pass straight through. The set in memory turns
 * away a repeat that comes while the first still runs.
 */
import type { MiddlewareHandler } from 'hono';
import { deviceWorkOf } from './device-work';
import type { RequestContext, Service } from './service';
import { ServiceError } from './service-error';

const REPLIES = 'reply';

interface GivenReply {
  status: number;
  body: string;
}

/** What a register saved is done once, however often it comes: the reply is repeated. Nothing else is remembered. */
export function answerOnce({ records, values }: Service): MiddlewareHandler<RequestContext> {
  const running = new Set<string>();
  return async (c, next) => {
    const work = deviceWorkOf(c);
    if (!work) return next();
    const key = `${c.var.account.user.id} ${work.operationId}`;
    if (running.has(key))
      throw new ServiceError(409, 'OFFLINE_OPERATION_IN_PROGRESS', 'This saved change is still being done.');
    const known = values.get<GivenReply>(REPLIES, key);
    // An empty body becomes null, since a `Response` with a status such as 204 refuses even an
    // empty string.
    if (known)
      return new Response(known.body || null, {
        status: known.status,
        headers: { 'Content-Type': 'application/json' },
      });
    running.add(key);
    try {
      await records.togetherWith(async () => {
        await next();
        // Failures aren't kept, so the device can send the change again. Reading a clone leaves
        // the reply's own body unread.
        if (c.res.ok) values.set(REPLIES, key, { status: c.res.status, body: await c.res.clone().text() });
      });
    } finally {
      running.delete(key);
    }
  };
}
