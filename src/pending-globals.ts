import type { ReportModuleContext, ReportTable } from './shared/reports/report-reply';

/** Page-global objects that others already read but whose scripts aren't built yet, with the least they rely on. */
declare global {
  /* Report screens, each a script of its own. */
  var NalvoSalesReports: (ReportModule & { titles: Readonly<Record<string, string>> }) | undefined;

  /* Around their tables. */
  var NalvoReportPreview:
    | {
        attach(screen: {
          root: HTMLElement;
          family: string;
          kind: string;
          params: () => URLSearchParams;
          report: ReportTable;
          api: ReportModuleContext['api'];
        }): void;
      }
    | undefined;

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

interface ReportModule {
  render(context: ReportModuleContext): Promise<unknown>;
}
