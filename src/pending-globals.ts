import type { ConsoleModule } from './consoles/shell/view-kinds';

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

  /* Views of the operators' console. */
  var KuvoRebranding: ConsoleModule | undefined;
  var KuvoQrStudio: ConsoleModule | undefined;
  var KuvoExtAccounts: ConsoleModule | undefined;
  var KuvoZorimOutlets: ConsoleModule | undefined;
}
