import type { Markup } from './html';

/** The page's one dialog, as its modules are handed it. */
export interface DialogTools {
  modal(content: Markup): void;
  close(): void;
  /** Until the guest has closed whatever is open. */
  closed?(): Promise<void>;
}

/** An answer that matters, such as a number: whoever has gone on to something else meanwhile gets it after that. */
export async function answered(form: Element, { closed }: DialogTools): Promise<void> {
  if (!form.isConnected && openDialog()) await closed?.();
}

export function openDialog(): Element | null | undefined {
  return document.querySelector('#guest-modal')?.firstElementChild;
}

/** A part of the open dialog, by its data attribute. */
export function partOfDialog<Part extends HTMLElement = HTMLElement>(name: string): Part {
  return document.querySelector<Part>(`#guest-modal [data-${name}]`)!;
}
