import type { TextField } from './text-fields';

/** A tap after which Android's keyboard gets the time to appear. */
export interface AndroidAttempt {
  field: TextField;
  id: string;
  timer?: ReturnType<typeof setTimeout>;
}

let pending: AndroidAttempt | undefined;
let sequence = 0;

export function pendingAttempt(): AndroidAttempt | undefined {
  return pending;
}

export function startAttempt(field: TextField): AndroidAttempt {
  cancelAttempt();
  pending = { field, id: String(++sequence) };
  return pending;
}

/** Its reply and its timer do nothing any more. */
export function cancelAttempt(): void {
  clearTimeout(pending?.timer);
  pending = undefined;
}
