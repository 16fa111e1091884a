/** Copies a text. It rejects when the device refuses, so that nobody is told of a copy that isn't there. */
export async function copyValue(text: string): Promise<void> {
  const isCopied = (await copiedByClipboard(text)) || copiedBySelection(text);
  if (!isCopied) throw new Error('The text could not be copied.');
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
