/*
 * Runs the review modules together on a test page, with only fetch replaced. Each test sets the
 * shared state and the service's answers, calls the same functions as the page, and reads the
 * panel's text or the stored orders. The tests cover what is remembered, which message wins, and
 * how a form survives lost replies.
 */
import assert from 'node:assert/strict';
import { beforeEach, describe, type TestContext, test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import { until } from '../../../tools/testing/until';
import type { ReviewEligibility } from '../../shared/records';
import { state } from '../frame/menu-state';
import { menuPage, smallMenu } from '../frame/small-menu.fixture';
import { visit } from '../frame/visit';
import { readReviewOrders, refreshReviewEligibility, rememberReviewOrder } from './review-orders';
import { reviewStars } from './review-texts';
import { renderReviews } from './reviews-panel';

/**
 * Pads to 32 digits, so that id(5) passes the check for order ids while a bare ord_5 does not.
 */
const id = (number: number) => `ord_${String(number).padStart(32, '0')}`;

describe('reviews of guests', () => {
  usePage(menuPage);
  // Answers by order id. An order without one gets status 500, which plays the part of a lost
  // reply.
  let answers: Record<string, Partial<ReviewEligibility>>;
  let sent: Record<string, unknown>[];
  const panel = () => document.getElementById('customer-reviews-panel')!;
  const shown = () => panel().textContent!.replace(/\s+/g, ' ');

  // The state is shared by all tests, so every field they touch is set back here.
  beforeEach((t: unknown) => {
    [answers, sent] = [{}, []];
    const fetch = async (url: string, { body }: RequestInit) => {
      const asked = JSON.parse(String(body));
      // Only reviews are recorded: the address of an eligibility check ends in /eligibility and
      // doesn't match.
      if (url.endsWith('/evaluations')) sent.push(asked);
      const data = answers[asked.order_public_id];
      // An order with a reason refuses its review with 409, while the eligibility check still
      // returns that reason as data.
      if (url.endsWith('/evaluations') && data?.reason) return Response.json({}, { status: 409 });
      return data ? Response.json({ data }) : Response.json({}, { status: 500 });
    };
    (t as TestContext).mock.method(globalThis, 'fetch', fetch as typeof globalThis.fetch);
    localStorage.clear();
    // This becomes the last part of the storage key that the first test writes to directly.
    visit.storePublicId = 'shop';
    const recent = [{ display_name: 'Damar', rating: 4, content: 'Enak', create_time: Date.UTC(2027, 0, 2) }];
    const fields = { reviewOrders: [], reviewEligibility: [], pendingRequest: null, member: null };
    Object.assign(state, { ...fields, data: smallMenu({ reviews: { count: 1, average: 4.25, recent } }) });
  });

  test('remember the last twelve orders of half a year', () => {
    // Thirteen orders are one too many, so SO-1 falls out and SO-2 becomes the oldest.
    for (let order = 1; order <= 13; order++)
      rememberReviewOrder({ public_id: id(order), order_number: `SO-${order}` });
    // Sending SO-5 again moves it to the end without a second entry. The malformed id after it
    // changes nothing.
    rememberReviewOrder({ public_id: id(5), order_number: 'SO-5' });
    rememberReviewOrder({ public_id: 'ord_5', order_number: 'SO-5' });
    const numbers = readReviewOrders().map(({ order_number }) => order_number);
    assert.deepEqual([numbers.length, numbers[0], numbers.at(-1)], [12, 'SO-2', 'SO-5']);
    // One day past the limit of 180. The entries stored with it have a malformed id or are null,
    // so nothing is left.
    const old = { order_public_id: id(1), order_number: '', create_time: Date.now() - 181 * 86_400_000 };
    localStorage.setItem('nalvo.review-orders.shop', JSON.stringify([old, { order_public_id: 'x' }, null]));
    assert.deepEqual(readReviewOrders(), []);
    // Broken JSON has to read as no orders instead of throwing.
    localStorage.setItem('nalvo.review-orders.shop', '{');
    assert.deepEqual(readReviewOrders(), []);
  });

  test('say why there is no form', () => {
    // The cases with two reasons put the weaker one first, or beside an unknown one, to show that
    // the order of the checks decides and not the order of the list.
    const cases: [reasons: string[], text: RegExp][] = [
      [[], /Order first to leave a review/],
      [['unavailable'], /Review status unavailable/],
      [['already_submitted', 'unavailable'], /Thank you for reviewing/],
      [['already_submitted', 'order_cancelled'], /Cancelled orders/],
      [['order_cancelled', 'order_not_accepted'], /Review opens after cashier acceptance/],
    ];
    for (const [reasons, text] of cases) {
      state.reviewOrders = reasons.map((_, place) => ({
        order_public_id: id(place),
        order_number: '',
        create_time: 1,
      }));
      // Eligible is left out, which counts as false, so no case gets the form.
      state.reviewEligibility = state.reviewOrders.map((order, place) => ({ ...order, reason: reasons[place]! }));
      renderReviews();
      assert.match(shown(), text);
    }
    // The average 4.25 is rounded to 4.3, and a single review gets no plural s.
    assert.match(shown(), /★ 4\.3 1 approved review(?!s)/);
    assert.equal(reviewStars(4), '★★★★☆');
  });

  test('are sent for one order after the other, and keep what is typed', async () => {
    answers = { [id(1)]: { eligible: true }, [id(2)]: { eligible: true } };
    state.reviewOrders = [1, 2].map(order => ({
      order_public_id: id(order),
      order_number: `SO-${order}`,
      create_time: 1,
    }));
    state.member = { id: 7, name: 'Ani Lestari' };
    await refreshReviewEligibility();
    const field = (name: string) => panel().querySelector<HTMLInputElement>(`[name="${name}"]`)!;
    assert.equal(field('display_name').value, 'Ani');
    field('content').value = 'Enak sekali';
    // A lost reply, and a third order that is accepted meanwhile.
    answers = { [id(2)]: { eligible: true }, [id(3)]: { eligible: true } };
    // SO-1 now has no answer and must keep its earlier one. SO-3 is eligible, but would change the
    // form, so it has to wait while text is typed.
    state.reviewOrders = [...state.reviewOrders, { order_public_id: id(3), order_number: 'SO-3', create_time: 1 }];
    await refreshReviewEligibility();
    assert.equal(field('content').value, 'Enak sekali');
    // SO-1 answers again and SO-3 is taken out, so that SO-2 alone is left after the first review.
    answers = { [id(1)]: { eligible: true }, [id(2)]: { eligible: true } };
    state.reviewOrders.pop();
    await refreshReviewEligibility();
    panel().querySelector<HTMLInputElement>('[name="rating"][value="5"]')!.checked = true;
    panel()
      .querySelector('form')!
      .dispatchEvent(new Event('submit', { cancelable: true }));
    // With two orders this field is a select. It turns into a hidden input when only SO-2 remains,
    // which shows that the first review went through.
    await until(() => field('order_public_id').type === 'hidden');
    // The rating arrives as the number 5, although the radio button holds text.
    assert.deepEqual(sent, [{ order_public_id: id(1), display_name: 'Ani', content: 'Enak sekali', rating: 5 }]);
    assert.match(shown(), /For SO-2/);

    // The first reply was lost: that the service refuses the second press is no failure.
    answers[id(2)] = { eligible: false, reason: 'already_submitted' };
    // No rating is chosen this time. An event dispatched by hand skips the browser's validation,
    // so the required field doesn't stop the submit.
    field('content').value = 'Enak sekali';
    panel()
      .querySelector('form')!
      .dispatchEvent(new Event('submit', { cancelable: true }));
    // The service answers 409, the check that follows says already_submitted, and the form
    // disappears as after a success.
    await until(() => !panel().querySelector('form'));
    assert.match(shown(), /Thank you for reviewing/);
  });
});
