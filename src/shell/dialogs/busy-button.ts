import { $ } from '../dom';

/** Runs what must not run twice at once: its button stays off until it has ended. */
export async function withButtonOff<Result>(button: HTMLButtonElement, action: () => Promise<Result>): Promise<Result> {
  button.disabled = true;
  try {
    return await action();
  } finally {
    button.disabled = false;
  }
}

/** The same for a form: while its button is off, the Enter key submits nothing either. */
export function withSubmitOff<Result>(form: HTMLFormElement, action: () => Promise<Result>): Promise<Result> {
  return withButtonOff($<HTMLButtonElement>('[type="submit"]', form)!, action);
}
