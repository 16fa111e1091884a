import { type AppStartup, startSplash } from './app-startup';

declare global {
  /** Missing on a page without a splash. */
  var KuvoAppStartup: AppStartup | undefined;
}

const startup = startSplash();
if (startup) globalThis.KuvoAppStartup = startup;
