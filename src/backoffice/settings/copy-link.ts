import { tr } from '../../shell/texts/language';

const SHOWN_MS = 1400;
const labels = new WeakMap<HTMLElement, { text: string; timer: ReturnType<typeof setTimeout> }>();

/** Copies a customer link, and says so on the pressed button for a moment. */
export async function copyStoreQrUrl(link: string, button: HTMLElement): Promise<void> {
  if (!(await copiedByClipboard(link)) && !copiedBySelection(link))
    throw new Error(tr('The link could not be copied. Select the address below and copy it manually.'));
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

function copiedByClipboard(text: string): Promise<boolean> {
  if (!navigator.clipboard?.writeText) return Promise.resolve(false);
  return navigator.clipboard.writeText(text).then(
    () => true,
    () => false,
  );
}

/** Older web views, and pages without a secure address, have only the copy command. */
function copiedBySelection(text: string): boolean {
  const area = document.createElement('textarea');
  area.value = text;
  area.readOnly = true;
  area.style.cssText = 'position:fixed;opacity:0';
  document.body.append(area);
  try {
    area.select();
    return document.execCommand('copy');
  } catch {
    return false;
  } finally {
    area.remove();
  }
}
