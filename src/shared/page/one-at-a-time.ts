/** For what reads before it opens a dialog: a second press would open it again, over what was typed by then. */
export function oneAtATime<Values extends unknown[]>(
  work: (...values: Values) => Promise<unknown>,
): (...values: Values) => Promise<void> {
  let isRunning = false;
  return async (...values) => {
    if (isRunning) return;
    isRunning = true;
    try {
      await work(...values);
    } finally {
      isRunning = false;
    }
  };
}
