/*
 * Offers the mount function for register sign-ins as a global.
 */
import { mount } from './registers/sign-ins';

const posSessions = { mount };
globalThis.KuvoPosSessions = posSessions;

declare global {
  var KuvoPosSessions: typeof posSessions | undefined;
}
