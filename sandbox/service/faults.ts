import type { HttpBindings } from '@hono/node-server';
import { RESPONSE_ALREADY_SENT } from '@hono/node-server/utils/response';
import type { Context, MiddlewareHandler } from 'hono';
import type { Fault } from '../sandbox';

/** Requests that shall go wrong. The fault that was asked for first comes first. */
export class Faults {
  private waiting: (Fault & { pattern: RegExp })[] = [];

  add(fault: Fault): void {
    this.waiting.push({ ...fault, pattern: new RegExp(fault.match) });
  }

  clear(): void {
    this.waiting = [];
  }

  take(request: string): Fault | undefined {
    const fault = this.waiting.find(({ pattern }) => pattern.test(request));
    if (fault?.times !== undefined && --fault.times <= 0) this.waiting = this.waiting.filter(other => other !== fault);
    return fault;
  }
}

export function faulty(faults: Faults): MiddlewareHandler<{ Bindings: HttpBindings }> {
  return async (c, next) => {
    const fault = faults.take(`${c.req.method} ${c.req.path}`);
    if (fault?.delay) await new Promise(done => setTimeout(done, fault.delay));
    if (fault?.cut === 'before') return cut(c);
    if (fault?.fail) return failed(fault.fail);
    await next();
    if (fault?.cut === 'after') c.res = cut(c);
    if (fault?.cut === 'midway' || fault?.cut === 'stall') {
      const sent = await cutMidway(c, fault.cut === 'stall');
      // Without this, Hono copies the old reply's headers and sends a reply of its own.
      c.res = undefined;
      c.res = sent;
    }
  };
}

function failed({ status, code, message, details, headers }: NonNullable<Fault['fail']>): Response {
  const error = { code: code ?? 'SANDBOX_FAULT', message: message ?? 'This request was made to fail.', details };
  return Response.json({ error }, { status, ...(headers && { headers }) });
}

/** The reply begins well, but half of its body never comes. */
async function cutMidway(c: Context<{ Bindings: HttpBindings }>, stalls: boolean): Promise<Response> {
  const body = Buffer.from(await c.res.arrayBuffer());
  const { outgoing } = c.env;
  outgoing.writeHead(c.res.status, { 'Content-Type': 'application/json', 'Content-Length': body.length });
  outgoing.write(body.subarray(0, body.length / 2));
  // Browsers drop what they haven't read when the connection breaks.
  if (!stalls) setTimeout(() => outgoing.destroy(), 50);
  return RESPONSE_ALREADY_SENT;
}

/** The connection ends without a reply. */
export function cut(c: { env: HttpBindings }): Response {
  c.env.incoming.socket.destroy();
  return RESPONSE_ALREADY_SENT;
}
