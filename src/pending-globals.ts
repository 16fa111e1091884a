import type { Markup } from './shared/html';
import type { Store } from './shared/records';
import type { Services } from './shared/screen/services';

/** Page-global objects that others already read but whose scripts aren't built yet, with the least they rely on. */
declare global {
  /* Reports of orders and payments, which also show the order history. */
  var NalvoOperationsReports: { render(context: OrderReportContext): Promise<unknown> } | undefined;

  /* The wording of reports, by language and English text. */
  var NalvoReportSummaryLabels: ReportLabels | undefined;
  var NalvoWorkspaceReportLabels: ReportLabels | undefined;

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

interface OrderReportContext extends Pick<Services, 'api' | 'tr' | 'number' | 'idr' | 'can'> {
  group: 'order';
  kind: 'history' | 'cancelled';
  store: Store;
  userId: number;
  esc: (value: unknown) => string;
  /** The tabs above the report. */
  nav: (active?: string) => Markup;
  isCurrent: () => boolean;
}

type ReportLabels = Readonly<Partial<Record<'id' | 'zh-CN', Readonly<Record<string, string>>>>>;
