import type { POSBridge } from './bridge/pos-bridge';
import type { OfflineSnapshot } from './shared/records';

type ReportLabels = Readonly<Partial<Record<'id' | 'zh-CN', Readonly<Record<string, string>>>>>;

/** Page-global objects that others already read but whose scripts aren't built yet, with the least they rely on. */
declare global {
  /* The wording of reports, by language and English text. */
  var NalvoReportSummaryLabels: ReportLabels | undefined;
  var NalvoWorkspaceReportLabels: ReportLabels | undefined;
  /* The device's register database, as the saved copy of the outlet. */
  var KuvoLocalPos:
    | {
        read(bridge: POSBridge): Promise<OfflineSnapshot | null>;
        save(bridge: POSBridge, snapshot: OfflineSnapshot): Promise<object>;
      }
    | undefined;

  /* The queue of print jobs, which belong to a user and an outlet. */
  var NalvoPrint: { configure(owner: { storeId?: number | null; userId?: number }): void } | undefined;

  /* Pictures of the item editor, and those that wait to be saved. */
  var NalvoItemPictures:
    | {
        snapshot(form: HTMLFormElement): { files: File[]; removedIds?: number[] } | null | undefined;
        cleanup(form: HTMLFormElement): void;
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
