/** A product that is tapped twice opens its editor once: the second tap was not meant for what lies there now. */
export function dropDoubleTap(editor: Element): void {
  const drop = (event: Event) => {
    if ((event as MouseEvent).detail < 2) return;
    event.preventDefault();
    event.stopPropagation();
  };
  editor.addEventListener('click', drop, { capture: true, once: true });
}
