/**
 * A phone's Back closes what lies above the page, in place of leaving the page and all that was chosen there, as far as
 * the browser offers that. What this returns ends it.
 */
export function closeWithBack(close: () => void): () => void {
  if (!globalThis.CloseWatcher) return () => {};
  const watcher = new CloseWatcher();
  watcher.onclose = close;
  return () => watcher.destroy();
}
