/*
 * Checks that screen and button names in the guides match the program's own translations. Chinese
 * steps put such names in quotes, so they are the starting point: each is traced back to English
 * phrases of the same step, and from there to the Indonesian words that the Indonesian step should
 * contain. The steps of the three languages are paired by position.
 */
import assert from 'node:assert/strict';
import { before, describe, test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import '../../backoffice/reports/report-summary-labels.script';
import '../../backoffice/reports/workspace/workspace-report-labels.script';
import '../../i18n/backoffice-language.script';
import '../../i18n/i18n-id.script';
import '../../i18n/screen-texts.script';
import { readDictionary } from '../../i18n/dictionary';
import coupons from '../../i18n/texts/coupons.tsv';
import printTasks from '../../i18n/texts/print-tasks.tsv';
import reports from '../../i18n/texts/report-summary-labels.tsv';
import { changeLanguage, startInStoredLanguage, translated } from '../../i18n/translation';
import { textsIn } from '../../shared/texts/text-table';
import { faqData } from './home-faq-data';

type Language = 'id' | 'zh-CN';

/** Screens with words of their own. */
const ownTexts = (language: Language) => [coupons, printTasks, reports].flatMap(list => textsIn(list, language));
const OWN = { id: ownTexts('id'), 'zh-CN': ownTexts('zh-CN') };
/** Words that a screen keeps in its code. */
const IN_CODE: Record<Language, Record<string, string>> = {
  id: { Order: 'Pesan', Seasonal: 'Item musiman' },
  'zh-CN': { Order: '下单', Seasonal: '季节性' },
};

/** Everything that the program shows for an English text, at the register, in the office or on some screen. */
function shownFor(english: string, language: Language): string[] {
  // Translation depends on the current language, which stays changed after this call.
  changeLanguage(language);
  // Several screens may translate the same English text differently, so every match is kept.
  const own = OWN[language].filter(([text]) => text === english);
  const general = [translated(english, true), translated(english, false)];
  // Some labels are translated together with their plus sign, so the text is looked up with it and
  // the sign is then cut off.
  const withSign = translated(`＋ ${english}`, false).replace('＋ ', '');
  return [...general, withSign, ...own.map(([, text]) => text), IN_CODE[language][english] ?? english];
}

/** What could be a name in an English sentence: one to seven words from a capital on. */
function namesIn(sentence: string): string[] {
  const words = sentence.split(' ');
  return words.flatMap((word, start) => {
    if (!/^[A-Z+]/.test(word)) return [];
    const phrases = [1, 2, 3, 4, 5, 6, 7].map(count => words.slice(start, start + count).join(' '));
    // 'Open Orders.' yields 'Open', 'Open Orders.', 'Open Orders', 'Orders.' and 'Orders', some of
    // them repeatedly. The bare forms are needed because a name may end a sentence.
    return phrases.flatMap(phrase => [phrase, phrase.replace(/[.,:;]$/, '')]);
  });
}

describe('the guides', () => {
  usePage();
  before(() => startInStoredLanguage(readDictionary));

  test('name screens and buttons as the program shows them', () => {
    const faults = faqData.entries.flatMap(({ key, en, id, zh }) =>
      en.steps.flatMap((step, place) => {
        // Here it quotes what people type.
        if (step.includes('“')) return [];
        // The set drops repeats, which also arise near the end of a step, where longer slices hold
        // the same words.
        const english = [...new Set(namesIn(step))].map(text => ({ text, chinese: shownFor(text, 'zh-CN') }));
        // A quoted path such as “A → B” counts as two names, each checked alone.
        const names = [...zh.steps[place]!.matchAll(/“([^”]+)”/g)].flatMap(([, path]) => path!.split(' → '));
        return names.flatMap(name => {
          // The whole name must equal a translation; part of one isn't enough.
          const sources = english.filter(({ chinese }) => chinese.includes(name)).map(({ text }) => text);
          const indonesian = sources.flatMap(text => shownFor(text, 'id'));
          // One matching translation is enough, since the same English may read differently from
          // screen to screen. A name without an English source has no candidates and so becomes a
          // fault with empty brackets.
          const isNamed = indonesian.some(text => id.steps[place]!.includes(text));
          return isNamed ? [] : [`${key}: ${name} (${sources}) isn't what Chinese or Indonesian shows`];
        });
      }),
    );
    // Comparing the whole list shows all faults in one failure.
    assert.deepEqual(faults, []);
  });
});
