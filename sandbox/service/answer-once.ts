import { createHash } from 'node:crypto';
import type { Context, MiddlewareHandler } from 'hono';
import { adoptWork, deviceWorkOf } from './device-work';
import type { RequestContext, Service } from './service';
import { ServiceError } from './service-error';

const REPLIES = 'reply';

interface GivenReply {
  status: number;
  body: string;
  /** What it answers; none for what a register saved, which completes its requests on the way. */
  asked?: string | undefined;
}

/**
 * A change that has a name is made once, however often and by whichever way it comes: the reply is repeated. Who asks for
 * something else under the name hears what became of the first.
 */
export function answerOnce(service: Service): MiddlewareHandler<RequestContext> {
  const { records, values } = service;
  const running = new Map<string, Promise<void>>();
  return async (c, next) => {
    const operation = c.req.header('X-Nalvo-Offline-Operation-Id');
    if (!operation || c.req.method === 'GET') return next();
    const key = `${c.var.account.user.id} ${operation}`;
    const work = deviceWorkOf(c);
    const asked = work ? undefined : await requestText(c);
    while (running.has(key)) await running.get(key);

    const known = values.get<GivenReply>(REPLIES, key);
    if (known) {
      if (work) adoptWork(service, work);
      return repeat(known, asked);
    }
    const deed = records.togetherWith(async () => {
      await next();
      if (!c.res.ok) return;
      const reply: GivenReply = { status: c.res.status, body: await c.res.clone().text(), asked };
      values.set(REPLIES, key, reply);
    });
    running.set(
      key,
      deed.catch(() => {}),
    );
    try {
      await deed;
    } finally {
      running.delete(key);
    }
  };
}

function repeat({ status, body, asked: first }: GivenReply, asked: string | undefined): Response {
  if (first && asked && first !== asked)
    throw new ServiceError(
      409,
      'OFFLINE_OPERATION_CHANGED',
      'This was sent before in another form, and saved like that.',
      { reply: body ? JSON.parse(body) : null },
    );
  return new Response(body || null, { status, headers: { 'Content-Type': 'application/json' } });
}

/** Files are sent with new marks between them each time. */
async function requestText({ req }: Context): Promise<string | undefined> {
  if (req.header('Content-Type')?.startsWith('multipart/')) return undefined;
  return createHash('sha256')
    .update(`${req.method} ${req.path} ${await req.text()}`)
    .digest('base64');
}
