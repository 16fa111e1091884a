/*
 * Checks the markup of a member card as a string: which colours reach the style attribute, how
 * each design draws them, and which words appear for a full and for an empty card.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { memberCardPreview } from './member-card-face';

test('a card face takes colours only, and falls back to a design that exists', () => {
  // None of these is a plain hex colour: two carry more CSS behind a colour and one has too few
  // digits. The standard colours must take their place.
  const hostile = {
    primary_color: 'red; background: url(//x)',
    secondary_color: '#12',
    text_color: '#fff;position:fixed',
  };
  // "neon" is no known design, so the plain gradient is expected, and the tags in the name must
  // not survive as markup.
  const face = String(memberCardPreview({ ...hostile, design: 'neon', name: '<b>Emas</b>' }));
  assert.match(face, /style="background: linear-gradient\(135deg, #145787, #0969b5\); color: #ffffff"/);
  assert.ok(!face.includes('<b>'));

  const own = { primary_color: '#8A5A00', secondary_color: '#c99a2e', text_color: '#112233' };
  const backgrounds = {
    solid: '#8A5A00',
    diagonal: 'linear-gradient(135deg, #8A5A00 45%, #c99a2e 45%)',
    wave: 'radial-gradient(circle at 12% 120%, #c99a2e 44%, transparent 45%), linear-gradient(135deg, #8A5A00, #c99a2e)',
  };
  // The comparison is exact, so a colour must also keep its upper or lower case.
  for (const [design, background] of Object.entries(backgrounds))
    assert.ok(
      String(memberCardPreview({ ...own, design })).includes(`style="background: ${background}; color: #112233"`),
    );
});

test('it says what the card gives, and which level it has', () => {
  const level = { name: 'Sahabat', point_multiplier: 1.5 };
  // Drops the tags and joins white space, so the tests hold the words and their order but not the
  // layout.
  const text = (card: Parameters<typeof memberCardPreview>[0]) =>
    String(memberCardPreview(card, '8800'))
      .replace(/<[^>]*>/g, ' ')
      .replace(/\s+/g, ' ')
      .trim();
  assert.equal(
    text({ card_name: 'Kartu', level, discount_type: 'percentage', discount_percent: 10, prepaid_enabled: true }),
    'Kuvo POS Sahabat · 1,5× POINTS Kartu 8800 10% discount PREPAID',
  );
  // An empty card shows the fallback of each part.
  assert.equal(text({}), 'Kuvo POS MEMBER Member Card 8800 Membership card ID CARD');
});
