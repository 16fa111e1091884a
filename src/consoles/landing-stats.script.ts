/*
 * Puts `mount` on the global object for scripts that import nothing.
 */
import { mount } from './landing/landing-panel';

const landingStats = { mount };
globalThis.KuvoLandingStats = landingStats;

declare global {
  var KuvoLandingStats: typeof landingStats | undefined;
}
