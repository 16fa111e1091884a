/** On a poor line an answer can stop on its way: nothing would be drawn any more until the page is loaded anew. */
const LONGEST_MS = 30_000;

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
      await endOf(draw()).catch(() => console.warn('A live change could not be drawn.'));
    }
    isDrawing = false;
  };
  return () => void run();
}

async function endOf(drawing: Promise<unknown>): Promise<void> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const tooLong = new Promise(done => {
    timer = setTimeout(done, LONGEST_MS);
  });
  await Promise.race([drawing, tooLong]).finally(() => clearTimeout(timer));
}
