import { strToU8, zipSync } from 'fflate';
import type { Context } from 'hono';
import type { RequestContext } from '../service/service';

/** There is no Android app here. What is downloaded instead says so, in an archive as an app is one. */
export function appPackage(name: string) {
  const note = 'This sandbox has no Android app. Its tablet stands in for one.';
  const body = zipSync({ 'README.txt': strToU8(note) }) as Uint8Array<ArrayBuffer>;
  return (c: Context<RequestContext>): Response => {
    c.header('Content-Type', 'application/vnd.android.package-archive');
    c.header('Content-Disposition', `attachment; filename="${name}"`);
    return c.body(body) as Response;
  };
}
