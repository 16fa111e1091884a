/*
 * Keeps named designs in the browser's localStorage and offers them in a select. The list is read
 * from storage again for each drawing, saving, removal and use, and an option's value is simply
 * its position in that list. Changes go through store, which writes, redraws the select and
 * reports; an error thrown on the way ends as a message in the studio.
 */
import { draw, html, type Markup, raw } from '../../shared/page/html';
import type { DesignInput } from '../qr-artwork/qr-design';
import { design, field } from './design';
import { applyDesign } from './design-changes';
import { part, type Studio, say } from './studio';

const KEY = 'kuvo.qr-artwork.presets.v1';
/**
 * Cuts the list on reading and on writing: saving a new name on top of 30 makes 31 entries, and
 * the last one, saved longest ago, falls away.
 */
const MOST = 30;

interface SavedStyle {
  name: string;
  design: DesignInput;
}

/** The newest first. What isn't one, whoever wrote it there, counts as none. */
export function stored(): SavedStyle[] {
  try {
    const kept: unknown = JSON.parse(localStorage.getItem(KEY) ?? '[]');
    return Array.isArray(kept) ? kept.slice(0, MOST).filter(isStyle) : [];
  } catch {
    return [];
  }
}

function isStyle(value: unknown): value is SavedStyle {
  // Null becomes an empty object here. Destructuring it would throw, and the catch in stored would
  // then give up the whole list for one bad entry.
  const { name, design: look } = (value ?? {}) as Partial<SavedStyle>;
  return typeof name === 'string' && !!look;
}

function store(studio: Studio, styles: SavedStyle[], done: string): void {
  localStorage.setItem(KEY, JSON.stringify(styles.slice(0, MOST)));
  presetList(studio);
  say(studio, done);
}

export function presetList(studio: Studio): void {
  const rows: Markup[] = stored().map(({ name }, index) => html`<option value="${index}">${name}</option>`);
  draw(part(studio, 'presets'), html`<option value="">Choose a saved style</option>${raw(rows)}`);
}

export function bindStyles(studio: Studio): void {
  const list = part<HTMLSelectElement>(studio, 'presets');
  const name = part<HTMLInputElement>(studio, 'preset-name');
  const attempt = (deed: () => void) => () => {
    try {
      deed();
    } catch (error) {
      say(studio, (error as Error).message, true);
    }
  };
  const save = () => {
    const chosen = name.value.trim();
    if (!chosen) throw new Error('Name the style before saving.');
    // A style saved under a name already there replaces the old one and moves to the front.
    const others = stored().filter(style => style.name !== chosen);
    store(studio, [{ name: chosen, design: design(studio) }, ...others], 'Style saved in this browser.');
  };
  const remove = () => {
    // The newest style has the value '0', a non-empty string, so only the placeholder stops here.
    if (!list.value) return;
    const position = Number(list.value);
    store(
      studio,
      stored().filter((_, index) => index !== position),
      'Saved style removed.',
    );
  };
  const apply = () => {
    const style = list.value && stored()[Number(list.value)];
    if (!style) return;
    applyDesign(studio, style.design);
    name.value = style.name;
    field(studio, 'finished_size').value = 'custom';
  };
  part(studio, 'save-style').addEventListener('click', attempt(save));
  part(studio, 'delete-style').addEventListener('click', attempt(remove));
  list.addEventListener('change', attempt(apply));
}
