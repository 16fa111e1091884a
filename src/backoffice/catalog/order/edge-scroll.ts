/** How near to the edge a pointer scrolls, and how far in each frame. */
const [EDGE, STEP] = [48, 12];

/** Scrolls what lies around a list while the pointer is at its edge; says whether it did. */
export function scrollAtEdge(container: HTMLElement, y: number): boolean {
  const host = scrollHost(container);
  const box = host?.getBoundingClientRect();
  const top = Math.max(0, box?.top ?? 0);
  const bottom = Math.min(innerHeight, box?.bottom ?? innerHeight);
  const step = y < top + EDGE ? -STEP : y > bottom - EDGE ? STEP : 0;
  if (step) (host ?? window).scrollBy(0, step);
  return step !== 0;
}

/** None when the window itself scrolls. */
function scrollHost(from: HTMLElement): HTMLElement | null {
  for (let element: HTMLElement | null = from; element; element = element.parentElement)
    if (element.scrollHeight > element.clientHeight && /auto|scroll/.test(getComputedStyle(element).overflowY))
      return element;
  return null;
}
