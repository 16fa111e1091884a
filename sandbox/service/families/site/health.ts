import { type Family, newRoutes } from '../../service';

/** Whether the service is there, and whether it is being worked on. */
export const health: Family = service =>
  newRoutes()
    .get('/health', () => ({ ok: true }))
    .get('/maintenance/status', () => ({ version: 'kuvo-service-maintenance/v1', active: service.maintenance }));
