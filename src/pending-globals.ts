import type { ConsoleModule } from './consoles/shell/view-kinds';

/** Page-global objects that others already read but whose scripts aren't built yet, with the least they rely on. */
declare global {
  /* Views of the operators' console. */
  var KuvoSiteSetup: ConsoleModule | undefined;
  var KuvoRebranding: ConsoleModule | undefined;
  var KuvoQrStudio: ConsoleModule | undefined;
  var KuvoPosSessions: ConsoleModule | undefined;
  var KuvoPosActivity: ConsoleModule | undefined;
  var KuvoExtAccounts: ConsoleModule | undefined;
  var KuvoServerControl: ConsoleModule | undefined;
  var KuvoZorimOutlets: ConsoleModule | undefined;
}
