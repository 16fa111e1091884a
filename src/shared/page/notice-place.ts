/**
 * A page's one place for passing notices: a new text takes the place of the one before. While there is none, the place
 * has the class `look` alone.
 */
export function noticePlace(place: () => Element | null, look: string, shownFor: number) {
  let hiding: ReturnType<typeof setTimeout> | undefined;
  return (message: string, kind: '' | 'error' = ''): void => {
    const notice = place();
    if (!notice) return;
    notice.textContent = message;
    notice.className = [look, 'show', kind].join(' ').trim();
    clearTimeout(hiding);
    hiding = setTimeout(() => {
      notice.className = look;
    }, shownFor);
  };
}
