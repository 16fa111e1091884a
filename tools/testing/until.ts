/** Waits for what a test is about to read. */
export async function until(isThere: () => unknown): Promise<void> {
  while (!isThere()) await new Promise(done => setTimeout(done, 5));
}
