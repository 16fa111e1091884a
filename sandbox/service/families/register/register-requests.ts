import { requireStore } from '../../access';
import { bodyFields, queryOf } from '../../request-body';
import { requestedWork, takeReport } from '../../requested-work';
import { type Family, newRoutes } from '../../service';

/** What the service asks of a register: to send its work, to hand in a copy of it, to update its app. */
export const registerRequests: Family = service =>
  newRoutes()
    .get('/api/pos/sync-request', c => {
      const { store_id, capture } = queryOf(c);
      const work = requestedWork(service, requireStore(c.var.account, store_id)!);
      const isOpen = capture === '1' && work.capture && !work.capture.document;
      return {
        ...(isOpen && { offline_capture: work.capture!.permit }),
        data: work.sync ?? null,
        app_update: work.update ?? null,
      };
    })
    .post('/api/pos/sync-request', async c => {
      const report = await bodyFields(c);
      const data = takeReport(service, requireStore(c.var.account, report.store_id)!, report);
      return data ? { data } : c.body(null, 204);
    });
