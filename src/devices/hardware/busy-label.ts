import { withButtonOff } from '../../shell/dialogs/busy-button';
import { tr } from '../../shell/texts/language';

/** The button is off while the work runs, and says so; afterwards it reads as before. */
export async function withBusyLabel<Result>(
  button: HTMLButtonElement,
  busy: string,
  work: () => Promise<Result>,
): Promise<Result> {
  const label = button.textContent;
  button.textContent = tr(busy);
  try {
    return await withButtonOff(button, work);
  } finally {
    button.textContent = label;
  }
}
