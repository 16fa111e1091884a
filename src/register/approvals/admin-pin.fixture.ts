import { $ } from '../../shell/dom';

/** Types a PIN into the question that is open, and waits for what comes of it. */
export async function enterAdminPin(pin: string): Promise<void> {
  for (const digit of pin) $(`[data-pin-key="${digit}"]`)!.click();
  $<HTMLFormElement>('.admin-pin form')!.requestSubmit();
  await new Promise(setImmediate);
}
