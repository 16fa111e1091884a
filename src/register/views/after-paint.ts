/** Runs work once what was just drawn is on the screen. */
export function afterPosPaint(work: () => void): void {
  const soon = () => setTimeout(work, 0);
  if (document.visibilityState !== 'visible') soon();
  else requestAnimationFrame(() => requestAnimationFrame(soon));
}
