/*
 * Opens a stream of server-sent events for one outlet, greets with the current revision, tells
 * what was missed and then follows the changes. tell holds the position in last, which tellNews
 * moves on as it reads. The stream ends when the client leaves or is found to be signed out.
 */
import type { Context } from 'hono';
import { type SSEStreamingApi, streamSSE } from 'hono/streaming';
import type { Store } from '../../../../src/shared/records';
import { requireRight, requireStore } from '../../access';
import type { Row } from '../../demo/demo-business';
import { followedRecords } from '../../live/followed-records';
import { eventsOf, revisionsOf } from '../../live/outlet-events';
import { type Family, newRoutes, type RequestContext, type Service } from '../../service';
import { ServiceError } from '../../service-error';
import { sessionToken } from '../../session-cookie';

const HEARTBEAT_MS = 10_000;

/** Tells registers what happens in their outlet, as long as they listen. */
export const orderEvents: Family = service =>
  newRoutes().get('/api/order-events', c => {
    requireRight(c.var.account, 'orders', 'read');
    const store = requireStore(c.var.account, c.req.query('store_id'));
    const outlet = service.records.get<Store & Row>('stores', store ?? 0);
    if (!outlet) throw new ServiceError(400, 'OUTLET_REQUIRED', 'Choose an outlet.');
    // A browser that connects again by itself says so in a header, with the old address.
    const seen = c.req.header('Last-Event-ID') || c.req.query('last_event_id');
    return streamSSE(c, stream => tell(service, c, outlet, stream, seen));
  });

async function tell(
  service: Service,
  c: Context<RequestContext>,
  outlet: Store & Row,
  stream: SSEStreamingApi,
  seen: string | undefined,
): Promise<void> {
  const { changes, streams, accounts } = service;
  const filter = { company: outlet.company_id!, store: outlet.id, types: Object.keys(followedRecords) };
  const asked = Number.parseInt(seen ?? '', 10);
  const isMissing = !!seen && !changes.reaches(asked);
  // An id within reach goes on from there. Without one, or with one that the changes no longer
  // reach, it starts at the present.
  let last = seen && !isMissing ? asked : changes.revision(filter);

  const say = async (event: string, data: object, id?: string) => {
    if (!streams.isSilent) await stream.writeSSE({ event, data: JSON.stringify(data), ...(id && { id }) });
  };
  const tellNews = async () => {
    if (streams.isSilent) return;
    const news = changes.after(last, filter);
    // Moved before the writes are awaited, so a change that calls tellNews meanwhile doesn't send
    // the same events again.
    last = news.at(-1)?.revision ?? last;
    for (const { event, data, id } of eventsOf(service, outlet, news)) await say(event, data, id);
  };

  streams.add(stream);
  await say('connected', { revision: revisionsOf(service, outlet), ...(isMissing && { resync_required: true }) });
  const isSignedIn = () => !!accounts.accountOf(sessionToken(c));
  // Does nothing until the wait below replaces it; a sign-out noticed before that is caught by a
  // later heartbeat.
  let end = () => {};
  const stopFollowing = changes.follow(() => void (isSignedIn() ? tellNews() : end()));
  // Tells the missed changes, and those that came while the greeting was being written.
  await tellNews();
  // streamSSE closes the stream once tell returns, so this promise keeps it open until end is
  // called.
  await new Promise<void>(done => {
    const heartbeat = setInterval(() => void (isSignedIn() ? say('heartbeat', {}) : end()), HEARTBEAT_MS);
    end = () => {
      clearInterval(heartbeat);
      stopFollowing();
      done();
    };
    // It may have ended while the first events were on their way.
    if (stream.aborted) end();
    else stream.onAbort(end);
  });
}
