import type { OnlineServicePage } from './backoffice/framework/classic/online-service';
import type { TablesPage } from './backoffice/framework/store-operations';

/** Page-global objects that others already read but whose scripts aren't built yet, with the least they rely on. */
declare global {
  /* The wording of reports, by language and English text. */
  var NalvoReportSummaryLabels: ReportLabels | undefined;
  var NalvoWorkspaceReportLabels: ReportLabels | undefined;

  /* The back office's queue and blacklist. */
  var NalvoOnlineServiceSettings: { render(page: OnlineServicePage): Promise<unknown> } | undefined;

  /* The back office's tables and areas. */
  var NalvoTableManagement: { mount(page: TablesPage): Promise<unknown> } | undefined;

  /* The assistant's voice. */
  var KuvoCompanion:
    | {
        animate(
          element: HTMLElement,
          options: { label: string; skipLabel: string; reserveSpace: boolean },
        ): { finish: () => void; cancel: () => void };
      }
    | undefined;
}

type ReportLabels = Readonly<Partial<Record<'id' | 'zh-CN', Readonly<Record<string, string>>>>>;
