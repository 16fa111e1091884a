/** Whether something may move by itself: it is in sight, so is the page, and the visitor hasn't asked for stillness. */
export interface Motion {
  allowed(): boolean;
  /** The visitor has asked for stillness. */
  unwanted(): boolean;
}

/** Follows an element of which at least `share` has to be in sight. */
export function followMotion(
  element: Element,
  share: number,
  changed: () => void,
  settings: {
    /** It counts as seen before the browser has said so. */
    seenAtFirst?: boolean;
    seen?: () => void;
  } = {},
): Motion {
  const stillness = matchMedia('(prefers-reduced-motion: reduce)');
  const canObserve = typeof IntersectionObserver === 'function';
  let inView = !canObserve || !!settings.seenAtFirst;
  if (canObserve) {
    const observer = new IntersectionObserver(
      entries => {
        inView = entries[entries.length - 1]!.isIntersecting;
        if (inView) settings.seen?.();
        changed();
      },
      { threshold: share },
    );
    observer.observe(element);
  }
  document.addEventListener('visibilitychange', changed);
  stillness.addEventListener('change', changed);
  return {
    allowed: () => inView && document.visibilityState !== 'hidden' && !stillness.matches,
    unwanted: () => stillness.matches,
  };
}
