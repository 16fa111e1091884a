import type { IconNode } from 'lucide';
import { html, type Markup, raw } from './html';

/** A line icon that takes its colour and size from the text around it; what it means stands in that text. */
export function icon(shape: IconNode, className = 'icon'): Markup {
  const parts = shape.map(([tag, attributes]) => {
    const settings = Object.entries(attributes).map(([name, value]) => `${name}="${value}"`);
    return `<${tag} ${settings.join(' ')}/>`;
  });
  return html`<svg class="${className}" viewBox="0 0 24 24" aria-hidden="true" focusable="false">${raw(parts.join('') as Markup)}</svg>`;
}
