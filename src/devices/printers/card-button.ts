import { html, type Markup } from '../../shared/page/html';
import { tr } from '../../shell/texts/language';

interface Look {
  /** Of the button; the rarer ones are plain. */
  look?: '' | 'plain' | 'primary';
  disabled?: boolean;
  pressed?: boolean;
}

/** A button of the printers' settings: `printer-settings-actions.ts` says what each does. */
export function cardButton(
  action: string,
  label: string,
  { look = 'plain', disabled = false, pressed = false }: Look = {},
): Markup {
  return html`<button type="button" class="button ${look}" data-printer-action="${action}"${disabled && ' disabled'}${pressed && ' aria-pressed=true'}>${tr(label)}</button>`;
}
