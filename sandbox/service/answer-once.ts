import type { MiddlewareHandler } from 'hono';
import { adoptWork, deviceWorkOf } from './device-work';
import type { RequestContext, Service } from './service';
import { ServiceError } from './service-error';

const REPLIES = 'reply';

/** Registers send saved work again until they hear a reply: the work is done once, and the reply repeated. */
export function answerOnce(service: Service): MiddlewareHandler<RequestContext> {
  const { values } = service;
  const running = new Set<string>();
  return async (c, next) => {
    const operation = c.req.header('X-Nalvo-Offline-Operation-Id');
    if (!operation) return next();
    const key = `${c.var.account.user.id} ${operation}`;
    const reply = values.get<{ status: number; body: string }>(REPLIES, key);
    const work = deviceWorkOf(c);
    if (reply && work) adoptWork(service, work);
    if (reply)
      return new Response(reply.body || null, {
        status: reply.status,
        headers: { 'Content-Type': 'application/json' },
      });
    if (running.has(key))
      throw new ServiceError(409, 'OFFLINE_OPERATION_IN_PROGRESS', 'This change is still being saved.');
    running.add(key);
    try {
      await next();
      if (c.res.ok) values.set(REPLIES, key, { status: c.res.status, body: await c.res.clone().text() });
    } finally {
      running.delete(key);
    }
  };
}
