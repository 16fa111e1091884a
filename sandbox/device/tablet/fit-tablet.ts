/** Shrinks the tablet as a whole to the width of the desk. */
export function fitTablet(): void {
  const desk = document.querySelector<HTMLElement>('#desk')!;
  const tablet = document.querySelector<HTMLElement>('#tablet')!;
  const fit = () => tablet.style.setProperty('--fit', String(desk.clientWidth / tablet.offsetWidth));
  new ResizeObserver(fit).observe(desk);
}
