import { Delete } from 'lucide';
import { html, type Markup } from './html';
import { icon } from './icon';

/** What a key shows: the same signs on every keypad. */
export function keySign(key: string): Markup {
  if (key === 'back') return icon(Delete);
  if (key === 'clear') return html`×`;
  return html`${key === '.' ? ',' : key}`;
}
