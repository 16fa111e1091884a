/*
 * Checks contrast between text and ground, first for the tones that shopTones derives from a grid
 * of colours, then for the fixed greys and grounds in the stylesheet. Both tests go through one
 * helper that compares luminances.
 */
import assert from 'node:assert/strict';
import { readFileSync } from 'node:fs';
import { test } from 'node:test';
import { luminance, readColour } from './colour-light';
import { shopTones } from './shop-tones';

test('every text on an outlet’s pages can be read, whatever its four colours are', () => {
  // Six steps for each channel give 6 × 6 × 6 = 216 colours, each used for all three inputs at
  // once.
  const steps = ['00', '33', '66', '99', 'cc', 'ff'];
  const colours = steps.flatMap(red => steps.flatMap(green => steps.map(blue => `#${red}${green}${blue}`)));
  for (const colour of colours) {
    const tones = shopTones({ primary: colour, action: colour, background: colour });
    const pairs = [
      ...['--on-primary', '--on-action', '--on-background'].map(name => [tones[name]!, colour]),
      ...['--ink', '--ink-soft', '--accent'].flatMap(name =>
        ['#ffffff', tones['--surface-sunk']!, tones['--accent-soft']!].map(ground => [tones[name]!, ground]),
      ),
    ] as [string, string][];
    for (const [text, ground] of pairs) assertContrast(text, ground, 4.5, colour);
    for (const ground of ['#ffffff', tones['--surface-sunk']!]) assertContrast(tones['--focus']!, ground, 3, colour);
  }
});

test('small grey text can be read on every soft ground', () => {
  // The path is relative, so the test has to run from the project's root.
  const tokens = readFileSync('src/shared/styles/tokens.css', 'utf8');
  const grounds = ['paper', 'surface', 'surface-sunk', 'line', 'accent-soft', 'good-soft', 'warn-soft', 'bad-soft'];
  // The colon after the name keeps `surface` from matching `surface-sunk`.
  const colourOf = (name: string) => new RegExp(`--${name}: (#\\w+);`).exec(tokens)![1]!;
  for (const ground of grounds) assertContrast(colourOf('ink-soft'), colourOf(ground), 4.5);
});

function assertContrast(colour: string, ground: string, least: number, shop = 'all'): void {
  // Sorting puts the darker one first, so the ratio is at least 1 whichever is the text; black and
  // white give 1.05 / 0.05 = 21.
  const [dark, light] = [colour, ground].map(each => luminance(readColour(each)!) + 0.05).sort((a, b) => a - b);
  assert.ok(light! / dark! >= least, `${colour} on ${ground} for ${shop}: ${(light! / dark!).toFixed(2)}`);
}
