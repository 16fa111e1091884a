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
