/*
 * Keeps the label lists an outlet can show to guests, draws the form in which they are picked, and
 * turns the answers into one list without duplicates. The form and the selection compare labels by
 * the same folded key, so both agree on what counts as a preset. The result of infoSelection can
 * go back into labelsForm, which splits it again into ticked boxes and free text.
 */
import { html, type Markup, raw } from '../../../shared/page/html';
import type { OutletLabels } from '../../../shared/records';
import { textArea } from '../../../shared/screen/fields';
import type { Translate } from '../../../shared/screen/services';
import { guestWord } from '../../../shared/texts/guest-texts';

/** What guests may want to know of an outlet. Kept in English, whoever chose it. */
export const LABELS: Record<OutletLabels, { title: string; presets: readonly string[] }> = {
  food_types: {
    title: 'Food Category',
    presets: [
      ...['Asia', 'Indonesian', 'Japanese', 'Chinese', 'Beijing Cuisine', 'Beer Bar', 'Coffee Shop'],
      ...['Cantonese Cuisine', 'French', 'Fast Food'],
    ],
  },
  dietary: { title: 'Special Diet', presets: ['Suitable for Vegetarians', 'Vegetarian', 'Halal', 'Gluten-free'] },
  meal_times: { title: 'Menu', presets: ['Breakfast', 'Brunch', 'Lunch', 'Tea Time', 'Dinner', 'Drinks'] },
  features: {
    title: 'Store Speciality',
    presets: [
      ...['Delivery', 'Pick Up', 'Book', 'Table Service', 'Accept Credit Card', 'Buffet', 'Family Style', 'Free WiFi'],
      ...['Live Music', 'No Smoking', 'Outdoor Seat', 'Parking available', 'Private Dining', 'Provide Drinks', 'TV'],
      'Accessible Channel',
    ],
  },
};

/**
 * Counts presets and typed labels together. The error texts in infoSelection spell out both
 * limits, so they have to change along with these numbers.
 */
const MOST = 25;
const LONGEST = 80;

/**
 * For comparison only: "Fast  Food" and "fast food" share one key, while the label itself keeps
 * its spelling.
 */
const labelKey = (label: string): string => label.trim().replace(/\s+/g, ' ').toLowerCase();

/** The ticked presets in their order, then what was typed; each once. */
export function infoSelection(list: OutletLabels, ticked: readonly string[], custom = ''): string[] {
  const chosen = new Set(ticked.map(labelKey));
  // Going through the presets, not the ticks, gives their listed order and drops a tick that
  // matches no preset.
  const presets = LABELS[list].presets.filter(preset => chosen.has(labelKey(preset)));
  const typed = custom
    .split(/[,\n\r]+/)
    .map(label => label.trim())
    .filter(Boolean);
  const labels = new Map<string, string>();
  // The first label of a key wins and presets come first, so Halal ticked and "halal" typed leaves
  // only "Halal".
  for (const label of [...presets, ...typed]) if (!labels.has(labelKey(label))) labels.set(labelKey(label), label);
  const all = [...labels.values()];
  // Checked after duplicates are gone, so a repeated label does not use up a place.
  if (all.length > MOST) throw new Error('Choose up to 25 labels.');
  if (all.some(label => label.length > LONGEST)) throw new Error('Each label must be 80 characters or fewer.');
  return all;
}

export function labelsForm(list: OutletLabels, labels: readonly string[], tr: Translate): Markup {
  const { presets } = LABELS[list];
  const keys = new Set(labels.map(labelKey));
  const known = new Set(presets.map(labelKey));
  const boxes = presets.map(
    preset =>
      html`<label class="tick-line"><input type="checkbox" class="tick-box" name="preset" value="${preset}"${keys.has(labelKey(preset)) && ' checked'}><span>${list === 'food_types' ? guestWord(preset, tr) : tr(preset)}</span></label>`,
  );
  // Labels that match no preset go into the text field, one on each line, which infoSelection can
  // split again.
  const own = labels.filter(label => !known.has(labelKey(label))).join('\n');
  return html`<div class="settings-grid">${raw(boxes)}</div>
    ${raw(textArea({ name: 'custom', label: guestWord('Customize', tr), value: own, isName: true, hint: tr('Separate custom labels with commas or new lines.'), more: html`maxlength="2048"` }))}
    <p class="quiet">${tr('Save selections here, then save the outlet settings to publish.')}</p>`;
}
