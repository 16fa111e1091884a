/*
 * Runs the assistant against the real guides in a test page, with Kuvo's typing replaced by a
 * stand that records each text and ends when told. Every test starts from a fresh button and
 * dialog. The helpers press, type and submit as a visitor would, then the tests read the heading
 * and the offered keys. Within a test the steps build on each other, so their order matters.
 */
import assert from 'node:assert/strict';
import { beforeEach, describe, test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import type { Markup } from '../../shared/page/html';
import { createHomeFaq, type HomeFaq } from './home-faq';
import { faqData } from './home-faq-data';
import type { TypingOptions } from './kuvo-companion';

describe('the assistant', () => {
  usePage();
  let faq: HomeFaq;
  let typed: { text: string; finish: () => void }[];

  beforeEach(() => {
    document.body.className = '';
    // The last span directly inside the button receives the label, while the first one holds the
    // picture and must stay untouched.
    document.body.innerHTML =
      '<button id="home-faq-launcher" aria-expanded="false"><span><img></span><span>Chat</span></button>';
    typed = [];
    globalThis.NalvoFaqData = faqData;
    globalThis.KuvoCompanion = {
      avatar: () => '<i></i>' as Markup,
      reducedMotion: () => false,
      animate(element: HTMLElement, { onComplete }: TypingOptions) {
        // Completion is reported once at most, as with the real typing; the assistant calls finish
        // again on typings that have already ended.
        let done = false;
        const finish = () => {
          if (!done) onComplete?.();
          done = true;
        };
        typed.push({ text: element.textContent, finish });
        return { finish, cancel: finish };
      },
    } as typeof KuvoCompanion;
    faq = createHomeFaq()!;
  });

  const find = <Found extends HTMLElement>(selector: string) => document.querySelector<Found>(selector)!;
  const press = (selector: string) => find(selector).click();
  const heading = () => find('#home-faq-result-count').textContent;
  const questions = () =>
    [...document.querySelectorAll<HTMLElement>('.home-faq-question')].map(e => e.dataset.faqQuestion);
  const type = (text: string) => {
    // Setting the value from code fires no event, so the input event is sent by hand.
    find<HTMLInputElement>('#home-faq-search').value = text;
    find('#home-faq-search').dispatchEvent(new Event('input'));
  };
  const submit = () => find('.home-faq-search').dispatchEvent(new Event('submit', { cancelable: true }));

  test('greets once, answers, and goes on with related questions', () => {
    assert.equal(find('#home-faq-launcher').getAttribute('aria-label'), 'Chat with Kuvo, your FAQ guide');
    press('#home-faq-launcher');
    assert.deepEqual([heading(), questions()], ['Popular questions', faqData.popular]);
    // The greeting is the first typed text, so typed[0] is the greeting and typed[1] will be the
    // answer.
    assert.match(typed[0]!.text, /^Hi, I’m Kuvo!/);
    assert.equal(find('[data-kuvo-status]').textContent, 'Kuvo is typing…');

    press('[data-faq-question="topup"]');
    assert.equal(find('.home-faq-user-message').textContent, 'How do I top up a member card?');
    assert.deepEqual([typed.length, heading()], [2, 'Related questions']);
    // Members has seven guides; without the one just answered six remain, and the first four are
    // offered.
    assert.deepEqual(questions(), ['member-select', 'member-create', 'member-price', 'topup-missing']);
    typed[1]!.finish();
    assert.equal(find('[data-kuvo-status]').textContent, 'Ready to help');
    // The finished answer is copied into the hidden status line, where screen readers pick it up.
    assert.match(find('[role="status"].kuvo-sr-only').textContent, /Continue to checkout/);

    press('[data-faq-close]');
    press('#home-faq-launcher');
    assert.equal(typed.length, 2, 'nothing is typed again');
    // The turns keep whole guides, not texts, so the question already asked changes its language
    // too.
    faq.setLanguage('id');
    assert.equal(find('.home-faq-user-message').textContent, 'Bagaimana top up atau isi saldo kartu member?');
    assert.equal(find('#home-faq-launcher').lastElementChild!.textContent, 'Chat dengan Kuvo');
  });

  test('searches, browses and starts over', () => {
    press('#home-faq-launcher');
    press('[data-faq-category="printing"]');
    assert.equal(heading(), '6 guides found');
    // Typing leaves the chosen topic, so the search covers all guides again.
    type('discount');
    assert.equal(find('[data-faq-category="all"]').getAttribute('aria-pressed'), 'true');
    // Several guides match, so submitting moves the focus to the first instead of asking it.
    submit();
    assert.equal((document.activeElement as HTMLElement).dataset.faqQuestion, 'discount-all');
    // A topic chosen after typing keeps the query, and no printing guide matches "discount".
    press('[data-faq-category="printing"]');
    assert.deepEqual([heading(), questions()], ['0 guides found', []]);
    press('[data-faq-reset]');
    assert.deepEqual([heading(), find<HTMLInputElement>('#home-faq-search').value], ['Popular questions', '']);

    // A single space is no search, so the popular questions stay, yet the field isn't empty and
    // can be cleared.
    type(' ');
    assert.deepEqual([heading(), find('[data-faq-clear]').hidden], ['Popular questions', false]);
    press('[data-faq-browse]');
    assert.deepEqual([heading(), find('[data-faq-browse]').hidden], ['70 guides found', true]);
    // The query wins over browsing, and since "void" matches one guide, submitting asks it
    // directly.
    type('void');
    submit();
    assert.equal(find('.home-faq-user-message').textContent, 'How do I cancel a whole order?', 'one match is asked');
  });

  test('is not there without the guides', () => {
    globalThis.NalvoFaqData = undefined;
    // The setup has already made one dialog, so the page is compared with its state before the
    // second attempt, which must add nothing.
    const before = document.body.innerHTML;
    assert.equal(createHomeFaq(), undefined);
    assert.equal(document.body.innerHTML, before);
  });
});
