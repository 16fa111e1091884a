/** How often a change is laid over what others have saved while it was on its way. */
const MOST_TRIES = 4;

/**
 * Does what rests on something that was read before, such as its version. When the service refuses it because somebody was
 * quicker, all of it is done once more, the reading included.
 */
export async function onNewest<Read, Done>(
  read: () => Promise<Read>,
  versionOf: (read: Read) => unknown,
  change: (read: Read) => Promise<Done>,
): Promise<Done> {
  let now = await read();
  for (let tries = 1; ; tries++) {
    try {
      return await change(now);
    } catch (failure) {
      if ((failure as { status?: number }).status !== 409 || tries === MOST_TRIES) throw failure;
      const before = JSON.stringify(versionOf(now) ?? null);
      now = await read();
      if (JSON.stringify(versionOf(now) ?? null) === before) throw failure;
    }
  }
}
