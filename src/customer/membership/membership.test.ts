/*
 * Mounts the real view on an empty element and answers its requests by hand, so each test decides
 * when a reading ends and how. The callbacks write to a list, which shows what the caller was
 * told. Every test begins with a view that has already sent its first request.
 */
import assert from 'node:assert/strict';
import { afterEach, beforeEach, describe, test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import { until } from '../../../tools/testing/until';
import type { PublicCard, PublicMember } from '../../shared/records';
import type { Membership } from '../../shared/requests/service/guests';
import { cardStatus } from './membership-markup';
import { translate } from './membership-texts';
import { type MembershipView, mount } from './membership-view';

const member = { id: 7, name: 'Ani', points_balance: 12 } as PublicMember;
/**
 * A card is usable and holds 50,000 unless a test says otherwise.
 */
const card = (more: Partial<PublicCard>) =>
  ({ card_name: 'Gold', active: true, eligible: true, prepaid_enabled: true, balance: 50_000, ...more }) as PublicCard;

describe('a membership', () => {
  usePage('<div></div>');
  const host = () => document.querySelector('div')!;
  const shown = () => host().textContent!.replace(/\s+/g, ' ');
  // One entry for each request, in the order sent; a request stays open until its entry is
  // answered or failed.
  let reads: { answer(data: Membership): void; fail(failure: object): void }[];
  let told: string[];
  let view: MembershipView;
  // Read through a function by the view, so a test can change it during a request.
  let current = true;
  beforeEach(() => {
    [reads, told, current] = [[], [], true];
    view = mount({
      host: host(),
      storePublicId: 'shop',
      request: () =>
        new Promise((resolve, reject) => {
          reads.push({ answer: data => resolve({ data } as never), fail: reject });
        }),
      isCurrent: () => current,
      onAuthRequired: () => told.push('signed out'),
      onSignOut: () => told.push('sign out'),
    });
  });

  // Takes the view's focus listener off the window, which would otherwise go on reading in the
  // next test.
  afterEach(() => view.destroy());

  test('counts what can be used here, and says why the rest can’t', async () => {
    const states = [{}, { frozen: true }, { active: false }, { eligible: 0 as const }];
    assert.deepEqual(
      states.map(state => cardStatus(card(state))),
      [...['Active', 'Frozen', 'Inactive', 'Not available at this outlet']],
    );
    // Joins the reading that mounting began, so the answer still belongs to the first entry.
    void view.refresh();
    const primary_color = 'red; background: url(//x.id)';
    // Four cards, one for each status, and a fifth that is active but has no wallet.
    const cards = [...states, { prepaid_enabled: false, design: 'split' as never, primary_color }].map(card);
    reads[0]!.answer({ member, cards, points: { scope: 'store' } });
    await until(() => shown().includes('Usable card balance'));
    // Only the first card counts: three can't be used here and the fifth has no wallet, so the sum
    // is 50,000 and not 250,000.
    assert.match(shown(), /Available points12Points at this outlet Usable card balanceRp50000From/);
    // The frozen, the inactive and the ineligible card each carry a warning.
    assert.equal(host().querySelectorAll('.note').length, 3);
    // The fifth card's colour contains more than a colour, so the usual pair must appear in its
    // place.
    const face = host().querySelectorAll<HTMLElement>('.card-face')[4]!;
    assert.match(face.getAttribute('style')!, /^background: linear-gradient\(90deg, #145787 50%, #0969b5 50%\)/);
    host().querySelector<HTMLElement>('[data-membership="sign-out"]')!.click();
    assert.deepEqual(told, ['sign out']);
  });

  test('is read once at a time, and drops what is no longer wanted', async () => {
    void view.refresh();
    // Mounting, the refresh and the focus add up to one request.
    dispatchEvent(new Event('focus'));
    assert.equal(reads.length, 1);
    reads[0]!.fail(new Error('Offline'));
    await until(() => shown().includes('Offline'));
    host().querySelector<HTMLElement>('[data-membership="refresh"]')!.click();
    // A 401 empties the host and tells the caller, instead of showing a failure.
    reads[1]!.fail({ status: 401 });
    await until(() => told.length);
    assert.equal(shown(), '');
    dispatchEvent(new Event('focus'));
    // The member changes while the third request is open, so its answer must not be drawn.
    current = false;
    reads[2]!.answer({ member, cards: [] });
    // Waiting for a timer lets the answer's promise callbacks run first; without it the check
    // would pass too early.
    await new Promise(done => setTimeout(done));
    assert.doesNotMatch(shown(), /Ani/);
    view.destroy();
    dispatchEvent(new Event('focus'));
    // Still three: the focus after destroy reads nothing.
    assert.equal(reads.length, 3);
  });

  test('has words in five languages', () => {
    const words = ['en', 'id', 'zh-CN', 'ja', 'ko'].map(language => translate('Frozen', language));
    assert.deepEqual(words, ['Frozen', 'Dibekukan', '已冻结', '凍結中', '동결됨']);
    // Memberships have no wording of their own for "Points" in this language, so the text goes to
    // the fallback.
    assert.equal(
      translate('Points', 'id', text => `(${text})`),
      '(Points)',
    );
  });
});
