import type { Markup } from './shared/html';

type ReportLabels = Readonly<Partial<Record<'id' | 'zh-CN', Readonly<Record<string, string>>>>>;

/** Page-global objects that others already read but whose scripts aren't built yet, with the least they rely on. */
declare global {
  /* The wording of reports, by language and English text. */
  var NalvoReportSummaryLabels: ReportLabels | undefined;
  var NalvoWorkspaceReportLabels: ReportLabels | undefined;

  /* Skeletons of the register's views while they load. */
  var NalvoPosLoading:
    | {
        markup(view: string): Markup;
        begin(
          host: Element,
          options: { initialMarkup: Markup | (() => Markup); changeView: boolean; label: string; slowLabel: string },
        ): () => void;
      }
    | undefined;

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
