/*
 * Compares the page's markup with the English copy, then looks through the copy of all languages
 * for blanks. The first test needs the markup as it is on disk, so no script of the page is
 * started.
 */
import assert from 'node:assert/strict';
import { readFileSync } from 'node:fs';
import { describe, test } from 'node:test';
import { Window } from 'happy-dom';
import { homeCopy } from './home-texts';

const { translations, labels, whatsappMessages } = homeCopy;
/**
 * A key in the markup may belong to the texts or to the labels, so both are looked up in one list.
 */
const ENGLISH: Record<string, string> = { ...translations.en, ...labels.en };

describe('the copy of the home page', () => {
  test('the page itself says in English what its copy says', () => {
    const page = new Window().document;
    page.write(readFileSync('src/site/home.html', 'utf8'));
    for (const [mark, read] of [
      ['data-i18n', element => element.textContent],
      ['data-i18n-aria-label', element => element.getAttribute('aria-label')],
      ['data-i18n-alt', element => element.getAttribute('alt')],
    ] as [string, (element: Element) => string | null][]) {
      const elements = [...page.querySelectorAll(`[${mark}]`)] as unknown as Element[];
      // A misspelt mark would find no elements, and the loop below would pass without comparing
      // anything.
      assert.ok(elements.length > 5);
      for (const element of elements) {
        const key = element.getAttribute(mark)!;
        assert.equal(read(element), ENGLISH[key], key);
        // The next language would take its icon away.
        if (mark === 'data-i18n') assert.equal(element.children.length, 0, key);
      }
    }
    assert.equal(page.title, ENGLISH['meta.title']);
  });

  test('no language leaves a text or a message empty', () => {
    // Flattens three lists of three languages into nine sets of texts. Blanks are compared with an
    // empty list, so a failure prints the keys concerned.
    for (const texts of [translations, labels, whatsappMessages].flatMap((list): Record<string, string>[] =>
      Object.values(list),
    ))
      assert.deepEqual(
        Object.entries(texts).filter(([, text]) => !text.trim()),
        [],
      );
  });
});
