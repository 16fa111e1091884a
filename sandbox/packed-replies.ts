import { promisify } from 'node:util';
import { brotliCompress, constants, gzip } from 'node:zlib';
import type { Context, MiddlewareHandler } from 'hono';
import { isTablet } from './pages';
import { isPublic } from './site';

const PACKERS = {
  gzip: promisify<Buffer, Buffer<ArrayBuffer>>(gzip),
  /** For files, which are packed once: as tight as it goes in a moment. */
  br: (text: Buffer) => promisify(brotliCompress)(text, { params: { [constants.BROTLI_PARAM_QUALITY]: 4 } }),
};
const TEXT = /^(text\/(html|css|javascript)|application\/(json|javascript)|image\/svg|font\/ttf)/;
/** Files whose address names their version, as they go out. */
const packedFiles = new Map<string, Buffer<ArrayBuffer>>();

const GUEST_PAGE = /^\/((menu|api\/public|landing-page)\/|(privacy|terms)$)/;

/** Texts go out packed to guests and visitors, as a service sends them: a phone's network is slow. */
export const packedReplies: MiddlewareHandler = async (c, next) => {
  await next();
  if (c.req.method === 'HEAD') return;
  const isForGuests =
    !isTablet(c) && [c.req.path, refererPath(c)].some(path => GUEST_PAGE.test(path) || isPublic(path));
  const { headers, status } = c.res;
  const isPackable = status === 200 && TEXT.test(headers.get('Content-Type') ?? '') && !headers.has('Content-Encoding');
  const version = c.req.query('v') && c.req.url;
  const way = version ? 'br' : 'gzip';
  const isWelcome = (c.req.header('Accept-Encoding') ?? '').split(/[\s,]+/).includes(way);
  if (!isForGuests || !isPackable || !isWelcome) return;
  const pack = async () => PACKERS[way](Buffer.from(await c.res.arrayBuffer()));
  const body = (version && packedFiles.get(version)) || (await pack());
  if (version) packedFiles.set(version, body);
  const packed = new Headers(headers);
  packed.delete('Content-Length');
  packed.set('Content-Encoding', way);
  packed.append('Vary', 'Accept-Encoding');
  c.res = undefined;
  c.res = new Response(body, { status, headers: packed });
};

function refererPath(c: Context): string {
  const referer = c.req.header('Referer') ?? '';
  return URL.canParse(referer) ? new URL(referer).pathname : '';
}
