import type { Markup } from '../../shared/html';

/** The page's one dialog, as its modules are handed it. */
export interface DialogTools {
  modal(content: Markup): void;
  close(): void;
}

/** A part of the open dialog, by its data attribute. */
export function partOfDialog<Part extends HTMLElement = HTMLElement>(name: string): Part {
  return document.querySelector<Part>(`#guest-modal [data-${name}]`)!;
}
