/** So many rows follow each time that the end comes near. */
const MORE_ROWS = 30;
const NEAR = '800px';
/** Milliseconds; while somebody types, only what is in sight is drawn. */
const LULL = 250;

/**
 * Draws a long list as it comes into view: `rows` makes those from one place to another. The returned function begins
 * a list of that many anew, with the first ones at once.
 */
export function growingList(
  body: () => Element,
  rows: (from: number, to: number) => Node,
): (count: number, first: number) => void {
  let count = 0;
  let drawn = 0;
  let lull: ReturnType<typeof setTimeout> | undefined;

  const drawMore = (more: number) => {
    const end = Math.min(count, drawn + more);
    if (end > drawn) body().append(rows(drawn, end));
    drawn = end;
  };
  const watcher =
    'IntersectionObserver' in globalThis
      ? new IntersectionObserver(seen => seen.some(({ isIntersecting }) => isIntersecting) && drawNext(), {
          rootMargin: NEAR,
          // Most lists scroll within the page.
          scrollMargin: NEAR,
        } as IntersectionObserverInit)
      : null;
  const watchEnd = () => {
    watcher?.disconnect();
    const last = body().lastElementChild;
    if (drawn < count && last) watcher?.observe(last);
  };
  const drawNext = () => {
    drawMore(MORE_ROWS);
    watchEnd();
  };

  return (all, first) => {
    body().textContent = '';
    clearTimeout(lull);
    watcher?.disconnect();
    count = all;
    drawn = 0;
    drawMore(watcher ? first : all);
    if (drawn < count) lull = setTimeout(watchEnd, LULL);
  };
}
