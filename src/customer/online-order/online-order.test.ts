import assert from 'node:assert/strict';
import { beforeEach, describe, mock, test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import { until } from '../../../tools/testing/until';
import { draw, html, type Markup, raw } from '../../shared/page/html';
import type { Channel, OrderingAvailability, PublicMenuReply } from '../../shared/records';
import { closed } from './closed-notice';
import { paymentPanel } from './delivery-payment';
import { queue } from './guest-queue';
import type { QueueOptions } from './queue-options';

/**
 * Draws under `#guest-modal`, where `partOfDialog` looks for its parts.
 */
const modal = (content: Markup) =>
  draw(document.querySelector('#guest-modal')!, html`<section role="dialog">${raw(content)}</section>`);
const close = () => document.querySelector('#guest-modal')!.replaceChildren();
/**
 * Runs of whitespace become one space, so the line breaks of the templates do not matter to the
 * assertions.
 */
const shown = () => document.body.textContent!.replace(/\s+/g, ' ').trim();
const press = (name: string) => document.querySelector<HTMLElement>(`[data-${name}]`)!.click();
const store = { name: 'Kemang', timezone: 'Asia/Jakarta' };

describe('a closed way to order', () => {
  usePage('<div id="guest-modal"></div>');
  const hours = { start: '08:00', end: '22:00' };
  // Sunday is day 0 and comes first here, yet Monday is expected first. Equal times stand for a
  // whole day, an end before the start falls on the next day, and the disabled Tuesday gets no
  // line.
  const days = [
    { day: 0 as const, enabled: true, start: '17:00', end: '02:00' },
    { day: 1 as const, enabled: true, start: '00:00', end: '00:00' },
    { day: 2 as const, enabled: false, ...hours },
  ];
  // These hours must show up for delivery and stay out of the pickup case that is given them too.
  const delivery = { opening_hours: [{ id: 'a', start: '22:00', end: '02:00' }] };
  const week = ['Monday: 00:00 – 24:00', 'Sunday: 17:00 – 02:00 (+1)'];
  // In the last case `by_week` is false and there are no daily hours, so the enabled days must not
  // be listed and no line is left.
  const cases: [Channel, Partial<OrderingAvailability>, title: string, lines: string[]][] = [
    ['pickup', { outlet: { by_week: true, days }, delivery }, 'Takeaway Closed', week],
    ['delivery', { outlet: { by_week: true, days }, delivery }, 'Delivery Closed', ['22:00 – 02:00 (+1)', ...week]],
    [
      'pickup',
      { outlet: { daily_hours: { enabled: true, ...hours } } },
      'Takeaway Closed',
      ['Every day: 08:00 – 22:00'],
    ],
    ['pickup', { outlet: { by_week: false, days } }, 'Takeaway Closed', []],
  ];

  test('tells when it opens, from Monday to Sunday', () => {
    for (const [channel, availability, title, lines] of cases) {
      closed({
        channel,
        availability: availability as OrderingAvailability,
        data: { store } as PublicMenuReply,
        modal,
        close,
      });
      assert.equal(document.querySelector('h2')!.textContent, title);
      assert.deepEqual(
        [...document.querySelectorAll('li')].map(line => line.textContent),
        lines,
      );
      // The advice to contact the outlet belongs to the case without any hours, and must be absent
      // beside a list of them.
      assert.equal(shown().includes('Please contact the outlet'), !lines.length);
      assert.equal(document.activeElement, document.querySelector('[data-understood]'));
      press('understood');
      assert.equal(shown(), '');
    }
  });
});

describe("an outlet's queue", () => {
  usePage('<div id="guest-modal"></div>');
  // The smallest party is above the usual two, so the form has to raise its suggestion.
  const category = { id: 4, name: 'Meja besar', min_people: 4, max_people: 6, waiting: 1 };
  let reply: unknown;
  let sent: unknown[];
  let told: string[];
  const options: QueueOptions = {
    url: '/queue',
    // A request with a body is a guest taking a number and gets the ticket, whatever `reply`
    // holds, unless that is an error. One without a body reads the queue and gets `reply` itself.
    request: async <Reply>(_url: string, { body }: RequestInit = {}) => {
      // Recorded before the throw, so failed attempts count in `sent` as well.
      if (body) sent.push(JSON.parse(String(body)));
      if (reply instanceof Error) throw reply;
      return { data: body ? { ticket: 'C-07' } : reply } as Reply;
    },
    modal,
    close,
    toast: message => told.push(message),
  };
  beforeEach(() => {
    close();
    [reply, sent, told] = [{ active: true, categories: [category] }, [], []];
  });

  test('gives a number for a kind of table', async () => {
    await queue(options);
    press('queue-take');
    const field = (name: string) => document.querySelector<HTMLInputElement>(`[name="${name}"]`)!;
    const party = field('party_size');
    // The usual party of 2 is raised to the least of 4, and stays within the most of 6.
    assert.deepEqual([party.value, party.min, party.max], ['4', '4', '6']);
    field('name').value = 'Rani';
    field('phone').value = '0812';
    // Looks the form up at each call, because the first failure draws a new one.
    const submit = () => document.querySelector('form')!.dispatchEvent(new Event('submit', { cancelable: true }));
    // An error without a status leaves open whether the number was given: the form comes back with
    // a warning and the typed values, and no toast appears.
    reply = new Error('No network');
    submit();
    await until(() => shown().includes('Ask the staff before you take another number.'));
    assert.deepEqual([field('name').value, field('phone').value, told], ['Rani', '0812', []]);
    // With status 409 the service has refused, so this time a toast tells it and the form keeps
    // its values.
    reply = Object.assign(new Error('Queue is not active'), { status: 409 });
    submit();
    await until(() => told.length);
    assert.equal(field('name').value, 'Rani');
    // Anything but an error lets the third attempt through to its ticket.
    reply = null;
    submit();
    // Somebody who chooses a dish while the number is on its way gets it after that.
    let letGo = () => {};
    // Stays pending until `letGo` is called, as a dialog does that the guest has not finished
    // with.
    options.closed = () =>
      new Promise(done => {
        letGo = done;
      });
    modal(html`<p>Choose a size</p>`);
    // The two failed attempts and this one.
    await until(() => sent.length === 3);
    // Gives the waiting promises a full turn; a ticket that did not wait for the other dialog
    // would show by now.
    await new Promise(done => setTimeout(done));
    assert.equal(shown(), 'Choose a size');
    letGo();
    await until(() => shown().includes('C-07'));
    // Form data holds text, so the id and the party size are sent as strings, and empty notes go
    // along.
    assert.deepEqual(sent[2], { category_id: '4', name: 'Rani', phone: '0812', party_size: '4', notes: '' });
  });

  test('leaves alone what was opened while it was read', async () => {
    let letGo = () => {};
    const held = new Promise<void>(done => {
      letGo = done;
    });
    // This first read hangs until `letGo`, while the second one opens the list and then the form.
    const late = queue({ ...options, request: (...given) => held.then(() => options.request(...given)) });
    await queue(options);
    press('queue-take');
    letGo();
    await late;
    // The late reply would have replaced the form with the list.
    assert.ok(document.querySelector('[name="party_size"]'));
  });

  test('changes its counts in place, and draws new rows only for other tables', async () => {
    await queue(options);
    // Kept to compare by identity: the same element means that the row was updated in place.
    const row = document.querySelector('li')!;
    const refresh = async (next: unknown, isThere: string) => {
      reply = next;
      press('queue-refresh');
      await until(() => shown().includes(isThere));
    };
    await refresh({ active: true, categories: [{ ...category, waiting: 12 }] }, '12 tables in queue');
    assert.equal(document.querySelector('li'), row);
    // Only the name differs in kind, and that is enough for new rows.
    await refresh({ active: true, categories: [{ ...category, name: 'Teras' }] }, 'Teras');
    assert.notEqual(document.querySelector('li'), row);
    await refresh({ active: false }, 'Queue is not active');
  });

  test('is asked again every 5 seconds, for as long as it is shown', async () => {
    // Has to come before `queue`, or its first timer would be a real one.
    mock.timers.enable({ apis: ['setTimeout'] });
    try {
      const request = mock.fn(options.request);
      await queue({ ...options, request: request as QueueOptions['request'] });
      // Counting starts at 2, because opening the list was the first read.
      for (const reads of [2, 3]) {
        mock.timers.tick(5000);
        // The mocked clock does not run promises. These turns let the read finish and set the next
        // timer before the clock moves on.
        for (let turn = 0; turn < 9; turn++) await Promise.resolve();
        assert.equal(request.mock.callCount(), reads);
      }
      close();
      // The timer still pending fires once, finds the list gone and sets no other, so the count
      // stays at 3.
      mock.timers.tick(60_000);
      assert.equal(request.mock.callCount(), 3);
    } finally {
      // In `finally`, so that a failed assertion does not leave later tests with a clock that
      // stands still.
      mock.timers.reset();
    }
  });
});

describe('the payment of a delivery', () => {
  usePage();
  // Meets every condition for paying; each case below changes one thing around it.
  const card = { id: 7, card_name: 'Gold', balance: 250_000, active: true, eligible: true, prepaid_enabled: true };
  const points = { redemption_enabled: true, max_redemption_percent: 100 };
  // Leaving the member out gives Rani with 40 points, while null stands for a guest who is not
  // signed in.
  const offered = (data: object, member: object | null = { id: 1, name: 'Rani', points_balance: 40 }) => {
    draw(document.body, paymentPanel(data as PublicMenuReply, member as never));
    return [...document.querySelectorAll('option')].map(({ value, textContent }) => `${value}:${textContent}`);
  };

  test('offers what can pay the whole bill', () => {
    const balance = ['member_card:Member balance', '7:Gold · Rp250.000'];
    // Points are offered at 100 percent and vanish at 50, where they could not cover the whole
    // bill. A frozen card takes the member balance away too, and `payment_methods` narrows the
    // choices to those it names.
    const cases: [object, string[]][] = [
      [
        { member_cards: [card], point_rules: points },
        ['member_card:Member balance', 'points:Member points (40)', balance[1]!],
      ],
      [{ member_cards: [card], point_rules: { ...points, max_redemption_percent: 50 } }, balance],
      [{ member_cards: [{ ...card, frozen: true }], point_rules: {} }, [':Choose payment']],
      [
        { member_cards: [card], point_rules: points, ordering_rules: { delivery: { payment_methods: ['points'] } } },
        ['points:Member points (40)'],
      ],
    ];
    for (const [data, choices] of cases) assert.deepEqual(offered(data), choices);
    // Without a member there is no choice at all, only the request to sign in.
    assert.deepEqual(offered({}, null), []);
    assert.match(shown(), /Sign in for delivery/);
  });
});
