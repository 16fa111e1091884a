import type { Markup } from '../shared/page/html';

/** Writes a small document into a pop-up and prints it, once. */
export function writePrintPopup(popup: Window, markup: Markup, { closeAfter = 0 } = {}): void {
  let printed = false;
  const print = () => {
    if (printed || popup.closed) return;
    printed = true;
    popup.focus();
    popup.print();
    if (closeAfter > 0) setTimeout(() => popup.close(), closeAfter);
  };
  popup.addEventListener('load', print, { once: true });
  popup.document.write(markup);
  popup.document.close();
  // Not every browser tells a written document that it has loaded.
  setTimeout(print, 250);
}
