/*
 * Shows operators the state of the serving process and takes their request to restart it, which
 * has to pass the typed word, the password and the instance check in this order.
 */
import { bodyFields } from '../../request-body';
import { type Family, newRoutes } from '../../service';
import { ServiceError } from '../../service-error';
import { requirePasswordAgain } from './operator-session';

/** The process that serves everybody. Nothing is really started anew, and no request runs a command. */
export const serverControl: Family = service => {
  const status = () => ({ ...service.process.status(), available: true, mode: 'managed' });
  return newRoutes()
    .get('/api/zorim/server', () => ({ data: status() }))
    .post('/api/zorim/server/restart', async c => {
      const { instance_id, confirmation, password } = await bodyFields(c);
      if (confirmation !== 'RESTART')
        throw new ServiceError(400, 'CONFIRMATION_MISSING', 'Confirm that all outlets will briefly disconnect.');
      await requirePasswordAgain(service, c, password, 'ZORIM_RESTART_REAUTH_REQUIRED');
      // The id must be that of the process answering now, so a request meant for another instance
      // gets 409 and does not reach restartOnce.
      if (instance_id !== service.process.status().instance_id)
        throw new ServiceError(409, 'SERVER_RESTARTED', 'Another process answers by now. Refresh the status first.');
      service.process.restartOnce();
      c.status(202);
      return { data: status() };
    });
};
