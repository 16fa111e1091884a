import { draw, type Markup } from './html';

/** The options of a list anew. What was chosen stays as long as it is among them; else it is the first one. */
export function drawChoices(select: HTMLSelectElement, options: Markup): void {
  const chosen = select.value;
  draw(select, options);
  select.value = chosen;
  if (select.selectedIndex < 0) select.selectedIndex = 0;
}
