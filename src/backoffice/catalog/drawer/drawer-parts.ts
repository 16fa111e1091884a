import { html, type Markup, nodesOf } from '../../../shared/page/html';

/** The label's words name its control from now on; what explains it goes. */
export function nameByLabel(label: Element, name?: string, placeholder?: string): HTMLInputElement {
  const control = label.querySelector<HTMLInputElement>('input, select, textarea')!;
  const words = label.querySelector(':scope > span:not(.field)');
  control.setAttribute('aria-label', name ?? control.getAttribute('aria-label') ?? words?.textContent.trim() ?? '');
  if (placeholder !== undefined) control.placeholder = placeholder;
  words?.remove();
  label.querySelector(':scope > small')?.remove();
  return control;
}

/** The label around a control, or what else stands for it. */
export function labelOf(control: Element): HTMLElement {
  return control.closest('label') ?? (control as HTMLElement);
}

export function element(markup: Markup): HTMLElement {
  return nodesOf(markup).firstElementChild as HTMLElement;
}

/** A new part of the form. Controls that move into it never leave the form. */
export function partOf(form: HTMLFormElement, markup: Markup): HTMLElement {
  const part = element(markup);
  form.append(part);
  return part;
}

export function addButton(label: string, name: string): HTMLButtonElement {
  return element(
    html`<button type="button" class="button add" aria-label="${name}">+ ${label}</button>`,
  ) as HTMLButtonElement;
}
