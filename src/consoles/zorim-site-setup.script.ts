/*
 * Offers the mount function of the site setup as a global.
 */
import { mount } from './admin/site-setup';

const siteSetup = { mount };
globalThis.KuvoSiteSetup = siteSetup;

declare global {
  var KuvoSiteSetup: typeof siteSetup | undefined;
}
