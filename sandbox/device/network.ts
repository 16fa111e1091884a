import { randomUUID } from 'node:crypto';
import { existsSync } from 'node:fs';
import type { Socket } from 'node:net';
import type { HttpBindings } from '@hono/node-server';
import { RESPONSE_ALREADY_SENT } from '@hono/node-server/utils/response';
import type { Context, Next } from 'hono';
import { getCookie, setCookie } from 'hono/cookie';

const PACKAGE = 'ui-bootstrap/ui';
/** Tells tablets apart, so that each browser profile has a network of its own. */
const DEVICE = 'sandbox-device';
/** The page's side of the device reads this one too. */
const NETWORK = 'sandbox-network';

const connections = new Map<string, Set<Socket>>();

/** Without a network only the package's own files and the device itself still answer. */
export async function cutWithoutNetwork(context: Context, next: Next): Promise<Response | undefined> {
  if (onTheDevice(context)) {
    await next();
    return undefined;
  }
  const { socket } = (context.env as HttpBindings).incoming;
  if (getCookie(context, NETWORK) === 'off') {
    socket.destroy();
    return RESPONSE_ALREADY_SENT;
  }
  remember(getCookie(context, DEVICE), socket);
  await next();
  return undefined;
}

/** Switches the tablet's network; requests on their way are lost, as they are when a cable is pulled. */
export async function networkSwitch(context: Context): Promise<Response> {
  const { on } = await context.req.json<{ on: boolean }>();
  setCookie(context, NETWORK, on ? 'on' : 'off', { path: '/', sameSite: 'Lax' });
  if (!on) for (const socket of connections.get(getCookie(context, DEVICE) ?? '') ?? []) socket.destroy();
  return context.json({ on });
}

export function nameDevice(context: Context): void {
  if (!getCookie(context, DEVICE)) setCookie(context, DEVICE, randomUUID(), { path: '/', sameSite: 'Lax' });
}

function onTheDevice({ req }: Context): boolean {
  const [, first = ''] = req.path.split('/');
  if (req.path === '/' || first === 'device') return true;
  // The app also shows its own pages under addresses such as /customer-display/OUTLET.
  return req.method === 'GET' && (existsSync(`${PACKAGE}${req.path}`) || existsSync(`${PACKAGE}/${first}.html`));
}

function remember(device: string | undefined, socket: Socket): void {
  if (!device) return;
  const open = connections.get(device) ?? new Set();
  connections.set(device, open.add(socket));
  socket.once('close', () => open.delete(socket));
}
