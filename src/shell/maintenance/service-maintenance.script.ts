/*
 * Publishes the maintenance functions on globalThis before starting the watch, so that callers
 * there and importers share one module state.
 */
import { assertAvailable, check, isActive, observe, startServiceMaintenance } from './service-maintenance';

const serviceMaintenance = { assertAvailable, check, isActive, observe };
globalThis.KuvoServiceMaintenance = serviceMaintenance;
startServiceMaintenance();

declare global {
  var KuvoServiceMaintenance: typeof serviceMaintenance | undefined;
}
