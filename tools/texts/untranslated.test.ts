import assert from 'node:assert/strict';
import { test } from 'node:test';
import { VALUE } from './source-texts';
import { missingTranslations } from './untranslated';

test('what is joined from parts needs a text of its own where the page doesn’t part it', () => {
  assert.deepEqual(missingTranslations('Reviews · Privacy', 'src/customer/a.ts'), [
    { text: 'Reviews · Privacy', languages: ['ko', 'ja'] },
  ]);
});

test('a text lacks a translation where its own page shows it in English, or half in English', () => {
  const [office, register, guests] = ['src/backoffice/a.ts', 'src/register/a.ts', 'src/customer/a.ts'];
  const cases: [text: string, place: string, isMissing: boolean][] = [
    ['Cancel', guests, false],
    ['A wombat in the till', office, true],
    // Known through "Add {x}" and "{x} view", of which the rest would stay English.
    ['Add the wombat', office, true],
    ['Stored Wombats view', office, true],
    [`Add ${VALUE}`, office, false],
    // The office reads the reviewed labels, and the main page alone the texts of its screens.
    ['Serial No.', office, false],
    ['Serial No.', register, true],
    ['Name, email, phone, or role', register, false],
    ['Name, email, phone, or role', guests, true],
    ['Microsoft Edge', register, false],
  ];
  for (const [text, place, isMissing] of cases) {
    const languages = missingTranslations(text, place).flatMap(part => part.languages);
    assert.equal(languages.includes('zh-CN'), isMissing, `${text} in ${place}`);
  }
});
