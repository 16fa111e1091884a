import { html, type Markup, raw } from '../../shared/page/html';

type Choices = Record<string, string>;

/** Few short choices side by side, as a field of a form. */
export function tabField(name: string, label: string, choices: Choices, chosen: string): Markup {
  const rows = Object.entries(choices).map(
    ([value, text]) =>
      html`<label><input type="radio" class="unseen" name="${name}" value="${value}"${value === chosen && ' checked'}><span>${text}</span></label>`,
  );
  return html`<div class="tabs" role="radiogroup" aria-label="${label}">${raw(rows)}</div>`;
}

/** The same as buttons, of which one is pressed; `press` changes which. */
export function tabButtons(part: string, label: string, choices: Choices, chosen: string): Markup {
  const rows = Object.entries(choices).map(
    ([value, text]) =>
      html`<button type="button" value="${value}"${value === chosen && ' class=active'} aria-pressed="${String(value === chosen)}">${text}</button>`,
  );
  return html`<div class="tabs" role="group" aria-label="${label}" data-part="${part}">${raw(rows)}</div>`;
}

export function press(group: HTMLElement, chosen: string): void {
  for (const button of group.querySelectorAll('button')) {
    const isChosen = button.value === chosen;
    button.classList.toggle('active', isChosen);
    button.setAttribute('aria-pressed', String(isChosen));
  }
}

/** Tells which of a group's buttons somebody pressed. */
export function onPress(group: HTMLElement, chose: (value: string) => void): void {
  group.addEventListener('click', ({ target }) => {
    const button = (target as Element).closest('button');
    if (button) chose(button.value);
  });
}
