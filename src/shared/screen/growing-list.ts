/** So many rows follow each time that the end comes near. */
const MORE_ROWS = 30;
const NEAR = '800px';
/** Milliseconds; while somebody types, only what is in sight is drawn. */
const LULL = 250;
/** A key waits for these rows only. */
export const AT_ONCE = 6;

/**
 * Draws a long list as it comes into view: `rows` makes those from one place to another. The returned function begins
 * a list of that many anew, with the `first` ones, which are in sight.
 */
export function growingList(
  body: () => Element,
  rows: (from: number, to: number) => Node,
): (count: number, first: number) => void {
  let count = 0;
  let drawn = 0;
  let lull: ReturnType<typeof setTimeout> | undefined;
  let stop = () => {};

  const drawMore = (more: number) => {
    if (more <= 0) return;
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
    stop();
    clearTimeout(lull);
    watcher?.disconnect();
    count = all;
    drawn = Math.min(all, AT_ONCE);
    stop = drawInTwo(body(), drawn ? [rows(0, drawn)] : [], Math.min(first, all) - drawn, () => {
      drawMore((watcher ? first : all) - drawn);
      if (drawn < count) lull = setTimeout(watchEnd, LULL);
    });
  };
}

/**
 * Puts the beginning of a list in the place of the one before, and calls for the rest right after the frame that shows it.
 * Until then, so many of the rows from before stay below it: the list neither shrinks nor flickers. The returned function
 * calls the rest off.
 */
export function drawInTwo(
  body: Element,
  beginning: readonly Node[],
  staying: number,
  drawRest: () => void,
): () => void {
  const before = [...body.children];
  const parts = document.createDocumentFragment();
  parts.append(...beginning);
  const begun = parts.childElementCount;
  const waiting = before.slice(begun, begun + Math.max(0, staying));
  for (const row of [...before.slice(0, begun), ...before.slice(begun + waiting.length)]) row.remove();
  body.prepend(parts);
  const finish = () => {
    for (const row of waiting) row.remove();
    drawRest();
  };
  if (!waiting.length) {
    finish();
    return () => {};
  }
  let timer: ReturnType<typeof setTimeout>;
  const frame = requestAnimationFrame(() => {
    timer = setTimeout(finish, 0);
  });
  return () => {
    cancelAnimationFrame(frame);
    clearTimeout(timer);
  };
}
