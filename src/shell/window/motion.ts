import { state } from '../state';

export function reducedMotion(): boolean {
  return (
    !!globalThis.nalvoScreenProfile?.current.reducedMotion || matchMedia('(prefers-reduced-motion: reduce)').matches
  );
}

/** Plays an entrance again. The register stays still. */
export function restartMotion(node: HTMLElement | null | undefined, className: string): void {
  if (!node || state.route === 'pos' || reducedMotion()) return;
  node.classList.remove(className);
  // Reading a size makes the browser notice that the class was gone.
  void node.offsetWidth;
  node.classList.add(className);
  const ended = (event: Event) => {
    if (event.target !== node) return;
    node.classList.remove(className);
    node.removeEventListener('animationend', ended);
  };
  node.addEventListener('animationend', ended);
}
