/*
 * Draws "?" buttons with hidden explanations and makes them work. The binding finds a tip as the
 * element right after its button, so the markup must keep that order. The state lives on the
 * button: aria-expanded says that a press keeps the tip open, data-own-escape that the tip is
 * visible.
 */
import { html, type Markup } from '../../../shared/page/html';

const [NARROW, GAP, EDGE, TOP] = [600, 8, 16, 12];

/** A "?" beside a title, and what it explains. */
export function helpTip(id: string, label: string, text: string): Markup {
  return html`<span class="help-tip"><button type="button" aria-label="${label}" aria-expanded="false" aria-describedby="${id}" data-modal-dirty-ignore>?</button><span role="tooltip" id="${id}" hidden>${text}</span></span>`;
}

/** Shows a tip while its button is hovered or focused, or from one press to the next. */
export function bindHelpTips(host: HTMLElement): void {
  const buttons = [...host.querySelectorAll<HTMLElement>('.help-tip > button')];
  const show = (button: HTMLElement, isShown: boolean) => {
    const tip = button.nextElementSibling as HTMLElement;
    tip.hidden = !isShown;
    // Escape is handled below only while this attribute is set, so it has to follow the tip's
    // visibility.
    button.toggleAttribute('data-own-escape', isShown);
    if (isShown) place(tip, button.getBoundingClientRect());
  };
  const dismiss = (button: HTMLElement) => {
    button.setAttribute('aria-expanded', 'false');
    show(button, false);
  };
  const isOpen = (button: HTMLElement) => button.getAttribute('aria-expanded') === 'true';

  for (const button of buttons) {
    for (const arrival of ['pointerenter', 'focus']) button.addEventListener(arrival, () => show(button, true));
    button.addEventListener('pointerleave', () => {
      if (!isOpen(button) && document.activeElement !== button) show(button, false);
    });
    button.addEventListener('blur', () => {
      if (!isOpen(button)) show(button, false);
    });
    button.addEventListener('click', () => {
      const opens = !isOpen(button);
      // This closes the pressed button's tip too, so its state has to be read before.
      buttons.forEach(dismiss);
      if (!opens) return;
      button.setAttribute('aria-expanded', 'true');
      show(button, true);
    });
    button.addEventListener('keydown', event => {
      if (event.key !== 'Escape' || !button.hasAttribute('data-own-escape')) return;
      // The dialog stays.
      event.preventDefault();
      event.stopPropagation();
      buttons.forEach(dismiss);
    });
  }
  host.addEventListener('click', ({ target }) => {
    if (!(target as Element).closest('.help-tip')) buttons.forEach(dismiss);
  });
}

/** On a phone it spans the screen, below its button as long as there is room. */
function place(tip: HTMLElement, button: DOMRect): void {
  const isNarrow = innerWidth <= NARROW;
  tip.classList.toggle('band', isNarrow);
  const lowest = innerHeight - tip.offsetHeight - EDGE;
  // With a window 700 high and a tip of 100, lowest is 584: a button ending at 650 puts the tip at
  // 584, not 658. TOP wins if the tip is too tall for both.
  tip.style.top = isNarrow ? `${Math.max(TOP, Math.min(button.bottom + GAP, lowest))}px` : '';
}
