import { isInHand } from './in-hand';

const SOON_MS = 1000;

/**
 * Runs `work` again and again, until the returned function is called: while the page is visible and `part` is on it, in
 * sight and in nobody's hand, or as soon as that is so again. Work that draws nothing has no part, and never waits.
 */
export function every(ms: number, part: Element | (() => Element | null) | null, work: () => unknown): () => void {
  let again: ReturnType<typeof setTimeout> | undefined;
  const run = () => {
    clearTimeout(again);
    if (!part || isFree(typeof part === 'function' ? part() : part)) work();
    else again = setTimeout(run, SOON_MS);
  };
  const timer = setInterval(run, ms);
  return () => {
    clearInterval(timer);
    clearTimeout(again);
  };
}

function isFree(part: Element | null): boolean {
  return document.visibilityState === 'visible' && !!part?.isConnected && !isInHand(part);
}
