/*
 * Publishes the form's `mount` as a global for plain scripts to call.
 */
import { mount } from './incomplete-launch';

const incompleteLaunch = { mount };
globalThis.KuvoIncompleteLaunch = incompleteLaunch;

declare global {
  var KuvoIncompleteLaunch: typeof incompleteLaunch | undefined;
}
