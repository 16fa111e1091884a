import { mount } from './admin/zorim-site-setup';

const siteSetup = { mount };
globalThis.KuvoSiteSetup = siteSetup;

declare global {
  var KuvoSiteSetup: typeof siteSetup | undefined;
}
