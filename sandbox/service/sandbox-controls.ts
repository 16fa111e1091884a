import type { Fault } from '../sandbox';
import type { Faults } from './faults';
import { jsonFields } from './request-body';
import { newRoutes, type Routes, type Service } from './service';
import { ServiceError } from './service-error';
import type { Unanswered } from './unanswered';

/** What a person at a terminal can ask of the sandbox itself. */
export function sandboxControls(service: Service, faults: Faults, unanswered: Unanswered): Routes {
  return newRoutes()
    .get('/sandbox/unanswered', c => c.json(unanswered.list()))
    .post('/sandbox/faults', async c => {
      const fault = await jsonFields(c);
      if (typeof fault.match !== 'string')
        throw new ServiceError(400, 'INVALID_FAULT', 'Say which requests: {"match": "^POST /api/orders$", …}.');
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
    .post('/sandbox/maintenance', async c => {
      service.maintenance = (await jsonFields(c)).active === true;
      return c.json({ active: service.maintenance });
    });
}
