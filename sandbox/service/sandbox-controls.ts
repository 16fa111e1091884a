/*
 * Offers routes under /sandbox that steer the running service by hand: failing requests, disturbed
 * event streams, guest orders, work for registers and maintenance. The handlers hold no state of
 * their own; they act on the service, the faults and the list of unanswered requests passed in, so
 * a change lasts beyond the request that made it.
 */
import type { Fault } from '../sandbox';
import type { Faults } from './faults';
import type { StreamFault } from './live/event-streams';
import { sendGuestRequest } from './live/guest-requests';
import { jsonFields } from './request-body';
import { askRegister, requestedWork } from './requested-work';
import { newRoutes, type Routes, type Service } from './service';
import { ServiceError } from './service-error';
import type { Unanswered } from './unanswered';

interface Burst {
  forget?: boolean;
  burst?: number;
  within?: number;
}

/** What a person at a terminal can ask of the sandbox itself. */
export function sandboxControls(service: Service, faults: Faults, unanswered: Unanswered): Routes {
  return (
    newRoutes()
      .get('/sandbox/unanswered', c => c.json(unanswered.list()))
      .post('/sandbox/faults', async c => {
        const fault = await jsonFields(c);
        if (typeof fault.match !== 'string')
          throw new ServiceError(400, 'INVALID_FAULT', 'Say which requests: {"match": "^POST /api/orders$", …}.');
        // Adding a fault throws when its pattern cannot be read, and the caller gets a 400 that
        // names the pattern.
        try {
          faults.add(fault as unknown as Fault);
        } catch {
          throw new ServiceError(400, 'INVALID_FAULT', `${fault.match} is no regular expression.`);
        }
        return c.body(null, 204);
      })
      .delete('/sandbox/faults', c => {
        faults.clear();
        return c.body(null, 204);
      })
      /** A guest orders: {"table_name": "A3"}; a cashier accepts with PATCH /api/qr-approvals/ID. */
      .post('/sandbox/guest-requests', async c => c.json({ data: sendGuestRequest(service, await jsonFields(c)) }, 201))
      /** {"silent": 60000}, {"cut": true}, {"forget": true}; {"burst": 1000} at once, or "within" so many ms. */
      .post('/sandbox/order-events', async c => {
        // Takes out the fields meant for this handler; what remains goes to the streams as the
        // fault.
        const { forget, burst = 0, within, ...fault } = (await jsonFields(c)) as StreamFault & Burst;
        await service.streams.apply(fault);
        // Stands before the burst, so that the changes announced below are not forgotten along
        // with the older ones.
        if (forget) service.changes.forget(Number.MAX_SAFE_INTEGER);
        for (const order of service.records.list('orders', { store: 1, sort: '-id', limit: burst })) {
          service.changes.announce('orders', order, 'changed');
          // Spreads the burst out: 1000 changes within 60000 ms wait 60 ms after each. The reply
          // comes after the last wait, and sooner if the outlet has fewer orders than asked for.
          if (within) await new Promise(done => setTimeout(done, within / burst));
        }
        return c.body(null, 204);
      })
      /** Asks a register to do something, and shows what came of it. */
      .get('/sandbox/register-requests', c => c.json(requestedWork(service, Number(c.req.query('store_id') ?? 1))))
      .post('/sandbox/register-requests', async c => c.json(askRegister(service, await jsonFields(c)), 201))
      .post('/sandbox/maintenance', async c => {
        // Only a literal true switches maintenance on; anything else, even an empty body, switches
        // it off.
        service.maintenance = (await jsonFields(c)).active === true;
        return c.json({ active: service.maintenance });
      })
  );
}
