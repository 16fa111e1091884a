import { promisify } from 'node:util';
import { gzip } from 'node:zlib';
import type { MiddlewareHandler } from 'hono';

const pack = promisify(gzip);
const TEXT = /^(text\/(html|css|javascript)|application\/(json|javascript)|image\/svg)/;
/** Files whose address names their version, as they go out. */
const packedFiles = new Map<string, Buffer<ArrayBuffer>>();

/** Texts go out packed to guests, as a service sends them: a phone's network is slow. The register's own reads don't. */
export const packedReplies: MiddlewareHandler = async (c, next) => {
  await next();
  const isForGuests = !c.req.path.startsWith('/api/') || c.req.path.startsWith('/api/public/');
  const { headers, status } = c.res;
  const isPackable = status === 200 && TEXT.test(headers.get('Content-Type') ?? '') && !headers.has('Content-Encoding');
  if (!isForGuests || !isPackable || !/\bgzip\b/.test(c.req.header('Accept-Encoding') ?? '')) return;
  const version = c.req.query('v') && c.req.url;
  const body = (version && packedFiles.get(version)) || (await pack(await c.res.arrayBuffer()));
  if (version) packedFiles.set(version, body);
  const packed = new Headers(headers);
  packed.delete('Content-Length');
  packed.set('Content-Encoding', 'gzip');
  packed.append('Vary', 'Accept-Encoding');
  c.res = undefined;
  c.res = new Response(body, { status, headers: packed });
};
