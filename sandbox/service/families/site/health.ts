import { type Family, newRoutes } from '../../service';

/** Whether the service is there, and whether it is being worked on. */
export const health: Family = service =>
  newRoutes()
    .get('/health', c => c.json({ ok: true }))
    .get('/maintenance/status', c => c.json({ version: 'kuvo-service-maintenance/v1', active: service.maintenance }));
