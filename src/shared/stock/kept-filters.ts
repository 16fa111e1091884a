interface KeptFilters {
  /** What was chosen beside the list, unless that category has gone. */
  chosen: (categories: readonly { id: number }[]) => string;
  /** Fills in what was typed above the list. */
  putBack: () => void;
}

/**
 * Notes, before a list of stock is drawn again after a write, what narrows it down: whoever works through a category goes
 * on there. Another page, by its title, begins with everything.
 */
export function keepFilters(host: Element, title: string): KeptFilters {
  const isSame = host.querySelector('h1')?.textContent === title;
  const fields = () => [...host.querySelectorAll<HTMLInputElement>('.stock-toolbar input, .stock-toolbar select')];
  const typed = isSame ? fields().map(({ value }) => value) : [];
  const pressed = isSame && host.querySelector<HTMLElement>('[data-rail][aria-pressed="true"]')?.dataset['rail'];
  return {
    chosen: categories =>
      pressed && (!Number(pressed) || categories.some(({ id }) => String(id) === pressed)) ? pressed : 'all',
    putBack() {
      for (const [place, field] of fields().entries()) {
        if (!typed[place]) continue;
        field.value = typed[place];
        field.dispatchEvent(new Event('input', { bubbles: true }));
      }
    },
  };
}
