import assert from 'node:assert/strict';
import { afterEach, beforeEach, describe, test } from 'node:test';
import { observeServerClock } from '../../offline/trusted-clock';
import type { OrderEvent } from '../../shared/records';
import { setOrderPushPreference } from '../../shell/alerts/order-alert-preferences';
import { page, state } from '../../shell/state';
import { useLiveRegister } from '../live/live.fixture';
import { acknowledgeQrOrderAlarm } from './alarm-acknowledgement';
import { orderPushSoundEnabled, playOrderPushSound } from './order-tones';

/** Keeps when each tone begins, and which were cut short. */
class Audio {
  /**
   * Static, because the code under test creates the instance itself and the tests never hold it.
   */
  static starts: number[] = [];
  static stopped = 0;
  /**
   * In any other state playOrderPushSound gives up and answers false.
   */
  state = 'running';
  currentTime = 10;
  destination = {};
  createGain = () => ({
    connect: () => undefined,
    gain: { setValueAtTime: () => 0, linearRampToValueAtTime: () => 0 },
  });
  createOscillator = () => ({
    frequency: { value: 0 },
    connect: () => undefined,
    start: (time: number) => void Audio.starts.push(time),
    stop(time?: number) {
      // Each note is given its end in advance by a stop with a time. Only a stop without one cuts
      // a tone short, and only that is counted.
      if (time === undefined) Audio.stopped++;
    },
  });
}

describe("an order's tone", () => {
  useLiveRegister();
  const event = (fields: Partial<OrderEvent> = {}): OrderEvent => ({
    event_type: 'order.created',
    store_id: 7,
    ...fields,
  });
  const ago = (seconds: number) => Date.now() - seconds * 1000;
  beforeEach(() => {
    [Audio.starts, Audio.stopped] = [[], 0];
    globalThis.AudioContext = Audio as unknown as typeof AudioContext;
  });
  afterEach(() => {
    Reflect.deleteProperty(globalThis, 'AudioContext');
    // The end of the last sound is measured on the audio clock. Left over, it would push the next
    // test's first tone past 10.
    Object.assign(page, { orderPushAudio: null, orderPushSoundEnds: 0 });
    page.qrOrderAlarmTones.clear();
  });

  test('sounds for what is urgent and new', () => {
    const requested = (seconds: number) => ({ event_type: 'qr.requested', create_time: ago(seconds) }) as const;
    const ordered = { qr_request_id: 4, qr_submitted_time: ago(10) };
    // The cases lie on both sides of the limits: 300 seconds of age and 30 seconds ahead. A
    // request without a time is never urgent, and an order made from a guest's request sounds only
    // if it was approved automatically.
    const cases: [Partial<OrderEvent>, expected: boolean][] = [
      [{}, true],
      [requested(10), true],
      [requested(290), true],
      [requested(360), false],
      [requested(-20), true],
      [requested(-40), false],
      [{ event_type: 'qr.requested' }, false],
      [ordered, false],
      [{ ...ordered, qr_auto_approved: true }, true],
    ];
    for (const [fields, expected] of cases)
      assert.equal(orderPushSoundEnabled(event(fields)), expected, JSON.stringify(fields));
    setOrderPushPreference('sound', false);
    assert.equal(orderPushSoundEnabled(event()), false);
  });

  test("waits for the one before, and a guest's ends when somebody looks after it", () => {
    assert.equal(playOrderPushSound(event()), true);
    const alarm = event({ event_type: 'qr.requested', request_id: 4, request_public_id: 'a', create_time: ago(1) });
    assert.equal(playOrderPushSound(alarm), true);
    // The chime's second note begins at 10.16 and lasts 0.13; with the pause of 0.02 the alarm
    // follows at 10.31.
    assert.deepEqual(
      Audio.starts.slice(0, 3).map(start => Number(start.toFixed(2))),
      [10, 10.16, 10.31],
    );
    // The chime has two notes, the alarm seven pairs.
    assert.equal(Audio.starts.length, 2 + 14);

    // Another store, a wrong public id and no id at all must each leave the alarm sounding.
    acknowledgeQrOrderAlarm(8, 4);
    acknowledgeQrOrderAlarm(7, 0, 'b');
    acknowledgeQrOrderAlarm(7, 0);
    assert.equal(Audio.stopped, 0);
    acknowledgeQrOrderAlarm(7, 0, 'a');
    assert.deepEqual([Audio.stopped, page.qrOrderAlarmTones.size], [14, 0]);
  });

  test('moves up when those before it are ended', () => {
    const alarms = [1, 2, 3].map(request_id => event({ event_type: 'qr.requested', request_id, create_time: ago(1) }));
    for (const alarm of alarms) playOrderPushSound(alarm);
    acknowledgeQrOrderAlarm(7, 1);
    const begin = () => Audio.starts.splice(0).map(start => Number(start.toFixed(2)));
    // Three alarms make 42 starts, so index 42 is the first one after the acknowledgement: the
    // second alarm, queued anew at 10 instead of after the first.
    assert.deepEqual([begin()[42], page.qrOrderAlarmTones.size], [10, 2]);
    acknowledgeQrOrderAlarm(7, 2);
    acknowledgeQrOrderAlarm(7, 3);
    begin();
    playOrderPushSound(event({ event_type: 'qr.requested', request_id: 4, create_time: ago(1) }));
    // With all alarms ended, nothing of their reserved time may delay a new one.
    assert.equal(begin()[0], 10);
  });

  test("sounds for a guest's new order, however wrong the device's clock is", () => {
    // By the device's clock the first order would be 60 seconds ahead and the second an hour old,
    // both beyond the limits. By the observed service time each is new.
    for (const ahead of [60_000, -3_600_000]) {
      const create_time = Date.now() + ahead;
      observeServerClock({ ...state.boot!, epoch_time: create_time });
      assert.equal(orderPushSoundEnabled(event({ event_type: 'qr.requested', create_time })), true);
    }
  });
});
