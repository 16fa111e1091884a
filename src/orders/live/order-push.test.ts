/*
 * Runs createOrderPush against a made-up stream, storage, clock and source of online events, so
 * that nothing depends on a network or on real time. Each test speaks through the newest stream
 * and reads what the client handed on from heard, states and stored. Streams, events and clock
 * start afresh before each test, and the clients are disconnected afterwards.
 */
import assert from 'node:assert/strict';
import { afterEach, beforeEach, describe, type TestContext, test } from 'node:test';
import type { OrderEvent } from '../../shared/records';
import { createOrderPush, type OrderPush, type OrderPushOptions } from './order-push';

/** A stream that says what the test wants. */
class Stream extends EventTarget {
  /**
   * The client opens streams by itself; collecting them here lets a test count them and speak
   * through one that was replaced.
   */
  static opened: Stream[] = [];
  closed = false;
  constructor(readonly url: string) {
    super();
    Stream.opened.push(this);
  }
  close() {
    this.closed = true;
  }
  /**
   * A string goes out as it is, so that a test can send broken JSON; anything else is encoded
   * first.
   */
  say(name: string, data: unknown, lastEventId = '') {
    const text = typeof data === 'string' ? data : JSON.stringify(data);
    this.dispatchEvent(Object.assign(new Event(name), { data: text, lastEventId }));
  }
}

describe('the stream of order events', () => {
  let push: Readonly<OrderPush>;
  let events: EventTarget;
  let heard: OrderEvent[];
  let states: unknown[];
  let stored: Record<string, string>;
  let time = 0;
  // Holds also the clients that a test makes itself, so none keeps its timer after the test.
  const made: Readonly<OrderPush>[] = [];

  const create = (options: OrderPushOptions = {}) => {
    const client = createOrderPush({
      EventSource: Stream,
      storage: {
        getItem: key => stored[key] ?? null,
        setItem: (key, value) => Object.assign(stored, { [key]: value }),
      },
      events,
      now: () => time,
      onOrder: event => heard.push(event),
      onSync: event => heard.push(event),
      // Notes the revision in place of the status where there is one, so a single list shows both.
      onState: ({ status, revision }) => states.push(revision ?? status),
      ...options,
    });
    made.push(client);
    return client;
  };
  const last = () => Stream.opened.at(-1)!;

  beforeEach(() => {
    Stream.opened = [];
    [events, heard, states, stored, time] = [new EventTarget(), [], [], {}, 1000];
    push = create();
  });

  afterEach(() => {
    for (const client of made.splice(0)) client.disconnect();
  });

  test('hands on each event of its outlet once, and goes on after it', () => {
    push.connect('7');
    const order = { store_id: 7, order_id: 3, update_time: 5 };
    // The id arrives with spaces and is trimmed, so the plain 'a1' after it is a repetition.
    // Another store's event and unreadable data leave neither an event nor a cursor.
    last().say('order.created', order, ' a1 ');
    last().say('order.created', order, 'a1');
    last().say('order.created', { ...order, store_id: 8 }, 'a2');
    last().say('order.updated', '{', 'a3');
    last().say('order.updated', 'null', 'a3');
    assert.deepEqual(
      [heard, stored],
      [[{ ...order, event_type: 'order.created', event_id: 'a1' }], { nalvo_order_push_cursor_7: 'a1' }],
    );
    // Without an id on the message, the one in the data counts. The next two have none at all:
    // they are told apart by name, order and update time, so the second is dropped, and the cursor
    // stays at 'b'.
    last().say('outlet.changed', { ...order, event_id: 'b' });
    last().say('order.updated', order);
    last().say('order.updated', order);
    assert.deepEqual(
      heard.map(({ event_id }) => event_id),
      ['a1', 'b', null],
    );

    push.connect(8);
    // 'a1' was heard at outlet 7, but ids are kept per outlet, so at 8 it is new.
    last().say('order.created', { store_id: 8 }, 'a1');
    assert.equal(heard.length, 4);
    // A second client, as after a reload: it takes up the stored cursor, and the empty parameter
    // is left out.
    assert.equal(create({ extraQuery: () => ({ local_proof: 'p', empty: '' }) }).connect(7), true);
    assert.equal(last().url, '/api/order-events?store_id=7&local_proof=p&last_event_id=b');
  });

  test('remembers the last 250 events', () => {
    push.connect(7);
    // These are 251 events, so e250 has pushed out e0, while e1 is still known. That makes e0 new
    // once more.
    for (let id = 0; id <= 250; id++) last().say('order.created', { store_id: 7 }, `e${id}`);
    last().say('order.created', { store_id: 7 }, 'e1');
    assert.equal(heard.length, 251);
    last().say('order.created', { store_id: 7 }, 'e0');
    assert.equal(heard.length, 252);
  });

  test('opens a new stream after silence, and when the network is back', (t: TestContext) => {
    t.mock.timers.enable({ apis: ['setInterval'] });
    // The clock moves first, so the check that runs in the tick already sees the new time.
    const pass = (ms: number) => {
      for (let passed = 0; passed < ms; passed += 5000) {
        time += 5000;
        t.mock.timers.tick(5000);
      }
    };
    push.connect(7);
    assert.equal(push.connect(7), true);
    pass(30_000);
    // Unreadable data, and below the revision of another store, prove all the same that the line
    // is alive. Exactly 30 seconds of silence are still allowed, so one stream lasts through all
    // three stretches.
    last().say('order.created', '{');
    pass(30_000);
    last().say('revision', { store_id: 8, revision: {} });
    pass(30_000);
    assert.equal(Stream.opened.length, 1);
    pass(5000);
    assert.equal(Stream.opened.length, 2);
    const [old, current] = Stream.opened as [Stream, Stream];
    // The old stream is closed and no longer heard: its 'open' reports no state.
    old.say('open', '');
    assert.equal(old.closed, true);
    current.say('error', '');
    current.say('connected', { revision: { orders: 4 } });
    // While offline there is no stream to watch, so a minute of silence opens none.
    events.dispatchEvent(new Event('offline'));
    pass(60_000);
    assert.equal(Stream.opened.length, 2);
    events.dispatchEvent(new Event('online'));
    assert.equal(Stream.opened.length, 3);
    push.disconnect();
    events.dispatchEvent(new Event('online'));
    // In order: first connection, silence, error, the greeting with its revision, offline, online,
    // and the end. The second connect to 7 and the last 'online' add nothing.
    assert.deepEqual(states, [
      'connecting',
      'reconnecting',
      'reconnecting',
      { orders: 4 },
      'reconnecting',
      'reconnecting',
      'stopped',
    ]);
  });

  test('says when there can be no stream', () => {
    assert.equal(push.connect('abc'), false);
    assert.deepEqual(states, ['stopped']);
    // No event streams in Node.
    const without = createOrderPush({ events, onState: ({ status }) => states.push(status) });
    assert.equal(without.connect(5), false);
    assert.deepEqual(states, ['stopped', 'stopped', 'unsupported']);
  });

  test('a test order always arrives', () => {
    // Both carry the id test-1000, as the clock stands still, and both arrive: tests are not
    // checked for repetition. Store 0 is what remains when no outlet is connected.
    push.test({ item_count: 1 });
    push.test({ item_count: 1 });
    const { event_type, event_id, store_id, grand_total, item_count } = heard[1]!;
    assert.deepEqual(
      [event_type, event_id, store_id, grand_total, item_count],
      ['order.test', 'test-1000', 0, 75_000, 1],
    );
  });
});
