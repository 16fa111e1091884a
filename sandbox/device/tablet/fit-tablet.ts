/** Shrinks the tablet as a whole until it fits on the desk. */
export function fitTablet(): void {
  const desk = document.querySelector<HTMLElement>('#desk')!;
  const tablet = document.querySelector<HTMLElement>('#tablet')!;
  new ResizeObserver(() => {
    const fit = Math.min(1, desk.clientWidth / tablet.offsetWidth, desk.clientHeight / tablet.offsetHeight);
    tablet.style.setProperty('--fit', String(fit));
  }).observe(desk);
}
