import { storedChoice } from './stored-choice';

const choice = storedChoice('use-built-in', ['1']);
let preferred = false;

/** The person wants the built-in keyboard for every field that it manages. */
export function prefersBuiltIn(): boolean {
  return preferred;
}

export function readBuiltInPreference(): void {
  preferred = choice.read() !== null;
}

export function rememberBuiltIn(enabled: boolean): void {
  preferred = enabled;
  choice.write(enabled ? '1' : null);
}
