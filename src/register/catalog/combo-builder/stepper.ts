import { html, type Markup, raw } from '../../../shared/page/html';
import { amountIn } from '../../../shared/screen/fields';
import { text } from './builder-texts';

/** A number field between − and +. */
export function stepper(field: Markup, disabled = false): Markup {
  return html`<span class="stepper">${raw(step(-1, 'Decrease quantity', disabled))}${raw(field)}${raw(
    step(1, 'Increase quantity', disabled),
  )}</span>`;
}

function step(by: 1 | -1, label: string, disabled: boolean): Markup {
  return html`<button type="button" data-combo-action="step" data-step="${by}" aria-label="${text(label)}"
    ${disabled && 'disabled'}>${by < 0 ? '−' : '+'}</button>`;
}

/** Moves the field of the pressed button, within the field's bounds. */
export function takeStep(button: HTMLElement): void {
  const field = button.parentElement!.querySelector('input')!;
  const value = Number(amountIn(field)) + Number(button.dataset['step']);
  const highest = field.max ? Number(field.max) : Number.POSITIVE_INFINITY;
  // What can't be read begins anew.
  field.value = String(Math.max(Number(field.min), Math.min(highest, value || 0)));
}
