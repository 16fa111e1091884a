import assert from 'node:assert/strict';
import { test } from 'node:test';
import { luminance, readColour } from './colour-light';
import { shopTones } from './shop-tones';

test('every text on an outlet’s pages can be read, whatever its four colours are', () => {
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
    for (const [text, ground] of pairs) {
      const [dark, light] = [text, ground].map(each => luminance(readColour(each)!) + 0.05).sort((a, b) => a - b);
      assert.ok(light! / dark! >= 4.5, `${text} on ${ground} for ${colour}: ${(light! / dark!).toFixed(2)}`);
    }
  }
});
