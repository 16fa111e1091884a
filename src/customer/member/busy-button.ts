import { tellFailure } from '../frame/notices';

/** Does what a press asks for, with the button off until it is done: a second press would send it twice. */
export async function withButtonOff(
  button: HTMLButtonElement,
  work: () => Promise<unknown>,
  label?: string,
): Promise<void> {
  if (button.disabled) return;
  const before = button.textContent;
  button.disabled = true;
  if (label) button.textContent = label;
  try {
    await work();
  } catch (failure) {
    tellFailure(failure);
  } finally {
    button.disabled = false;
    if (label) button.textContent = before;
    if (button.isConnected && document.activeElement === document.body) button.focus({ preventScroll: true });
  }
}
