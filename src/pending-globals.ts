import type { ConsoleModule } from './consoles/shell/view-kinds';
import type { Markup } from './shared/html';
import type { FinanceReport } from './shared/records';
import type { Services } from './shared/screen/services';

/** Page-global objects that others already read but whose scripts aren't built yet, with the least they rely on. */
declare global {
  /* The assistant's voice. */
  var KuvoCompanion:
    | {
        animate(
          element: HTMLElement,
          options: { label: string; skipLabel: string; reserveSpace: boolean },
        ): { finish: () => void; cancel: () => void };
      }
    | undefined;

  /* What members put on their cards. */
  var NalvoMemberTopupReport:
    | { finance(report: FinanceReport, words: { tr: Services['tr']; money: Services['idr'] }): Markup }
    | undefined;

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
