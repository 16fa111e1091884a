/** Both weights, with plain letters and with accents, which lie in a file of their own. */
const NEEDED = [500, 750].map(weight => `${weight} 100px "Kuvo POS Roboto"`);
const LETTERS = 'aā';

/**
 * Waits for the fonts of the cards. A page fetches a font when an element needs it; a canvas alone would be drawn in
 * another one.
 */
export async function cardFonts(): Promise<void> {
  const missing = NEEDED.filter(font => !document.fonts.check(font, LETTERS));
  // Without its own font a card is drawn in the next best, and the preview shows it so.
  await Promise.allSettled(missing.map(font => document.fonts.load(font, LETTERS)));
}
