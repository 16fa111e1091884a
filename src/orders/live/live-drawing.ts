/**
 * For a drawing that others' changes ask for. It ends before the next one begins, which then shows all that came
 * meanwhile: on a slow network, changes would otherwise overtake each other for ever. What nobody sees waits until
 * the page is visible again.
 */
export function liveDrawing(draw: () => Promise<unknown>): () => void {
  let [isDrawing, isDue, isWatching] = [false, false, false];
  const run = async (): Promise<void> => {
    isDue = true;
    if (isDrawing) return;
    if (document.visibilityState !== 'visible') {
      if (!isWatching) document.addEventListener('visibilitychange', () => isDue && void run());
      isWatching = true;
      return;
    }
    isDrawing = true;
    while (isDue) {
      isDue = false;
      await draw().catch(() => console.warn('A live change could not be drawn.'));
    }
    isDrawing = false;
  };
  return () => void run();
}
