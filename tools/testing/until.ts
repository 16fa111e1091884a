/** Long enough for a busy machine. */
export const PATIENCE = 60_000;

/** Waits for what a test is about to read. */
export async function until(isThere: () => unknown): Promise<void> {
  const start = performance.now();
  while (!isThere()) {
    if (performance.now() - start > PATIENCE) throw new Error(`This never came to be: ${isThere}`);
    await new Promise(done => setTimeout(done, 5));
  }
}
