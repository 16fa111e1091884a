/** Page-global objects that others already read but whose scripts aren't built yet, with the least they rely on. */
declare global {
  /* The translation runtime. */
  var VezERIR18a:
    | {
        readonly lang: string;
        readonly locale: string;
        t(text: unknown): string;
        apply(root?: Node): void;
        setLanguage(language: string): void;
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
