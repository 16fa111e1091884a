/*
 * Takes the printers' conditions from the tablet's page and streams printed jobs back to it as
 * server-sent events, both through the one LanPrinters object passed in.
 */
import type { Context } from 'hono';
import { streamSSE } from 'hono/streaming';
import type { LanPrinters } from '../printers/lan-printers';
import type { Conditions } from '../printers/pretend-printers';

/** The tray tells how the printers are. */
export const takeConditions =
  (printers: LanPrinters) =>
  async (context: Context): Promise<Response> => {
    printers.conditions = await context.req.json<Conditions>();
    return context.body(null, 204);
  };

/** And hears of what the service has printed. */
export const bringPapers =
  (printers: LanPrinters) =>
  (context: Context): Response =>
    streamSSE(context, async stream => {
      // The stream closes when this callback returns, so it waits until the page leaves and then
      // stops following the jobs.
      await new Promise<void>(ended => {
        const leave = printers.follow(job => void stream.writeSSE({ data: JSON.stringify(job) }));
        stream.onAbort(() => {
          leave();
          ended();
        });
      });
    });
