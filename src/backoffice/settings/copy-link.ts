/*
 * Marks the pressed button for 1400 ms once the copy has succeeded; a failed copy rejects with a
 * translated hint and leaves the button alone.
 */
import { tr } from '../../shell/texts/language';
import { framework } from '../../subsystems';

const SHOWN_MS = 1400;
const labels = new WeakMap<HTMLElement, { text: string; timer: ReturnType<typeof setTimeout> }>();

/** Copies a customer link, and says so on the pressed button for a moment. */
export async function copyStoreQrUrl(link: string, button: HTMLElement): Promise<void> {
  await framework.copyValue(link).catch(() => {
    throw new Error(tr('The link could not be copied. Select the address below and copy it manually.'));
  });
  // A second press within that time takes the stored label and restarts the wait; textContent
  // would already say "Copied" by then.
  const shown = labels.get(button);
  clearTimeout(shown?.timer);
  const text = shown?.text ?? button.textContent!;
  button.textContent = tr('Copied');
  button.classList.add('copied');
  const timer = setTimeout(() => {
    labels.delete(button);
    button.textContent = text;
    button.classList.remove('copied');
  }, SHOWN_MS);
  labels.set(button, { text, timer });
}
