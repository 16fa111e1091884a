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
}

export {};
