import type { Translate } from './services';

/** Calls once the element is no longer in the page's dialogs. The returned function calls it off. */
export function whenGone(element: Element, work: () => void): () => void {
  const observer = new MutationObserver(() => {
    if (element.isConnected) return;
    observer.disconnect();
    work();
  });
  observer.observe(dialogRoot(), { childList: true, subtree: true });
  return () => observer.disconnect();
}

/** Where the page's dialogs lie, and the layers above them. */
export function dialogRoot(): HTMLElement {
  return document.getElementById('modal-root') ?? document.body;
}

/** The program begins anew by itself: nobody has asked to leave, and the browser's question would only hold it up. */
export function startAnew(): void {
  globalThis.NalvoModalExit?.unwatchAll();
  location.reload();
}

/** What somebody has changed in a dialog isn't thrown away by a slip: they are asked before it closes. */
export function leaveChanges(part: Element, tr: Translate, close: () => unknown): void {
  const exit = globalThis.NalvoModalExit;
  if (!exit?.hasChanges(part)) close();
  else exit.open({ tr, onConfirm: () => void (part.isConnected && close()) });
}
