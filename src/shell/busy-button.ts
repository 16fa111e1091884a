/** Runs what must not run twice at once: its button stays off until it has ended. */
export async function withButtonOff<Result>(button: HTMLButtonElement, action: () => Promise<Result>): Promise<Result> {
  button.disabled = true;
  try {
    return await action();
  } finally {
    button.disabled = false;
  }
}
