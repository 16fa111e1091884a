/*
 * Takes the maintenance state through a stored start, unclear answers, recovery and a new
 * beginning, on a page with one button. Fetch gives whatever the answer variable holds at that
 * moment, and only setTimeout is mocked, so the tests move the repeated check by hand. The tests
 * share the module's state: the second relies on the inactive state that the first leaves behind.
 */
import assert from 'node:assert/strict';
import { after, before, describe, mock, test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import { assertAvailable, check, isActive, observe, startServiceMaintenance } from './service-maintenance';

const KEY = 'kuvo-service-maintenance/v1';

describe('service maintenance', () => {
  usePage('<button id="pay">Pay</button>');
  const reload = mock.fn();
  let answer: () => Response;
  const status = (active: unknown, version = KEY) => Response.json({ version, active });
  const notice = () => document.getElementById('kuvo-service-maintenance');

  before(() => {
    mock.timers.enable({ apis: ['setTimeout'] });
    mock.method(globalThis, 'fetch', async () => answer());
    globalThis.location = { reload } as unknown as Location;
  });
  after(() => mock.reset());

  test('covers the page from the start while the last visit saw it, until the service is back', async () => {
    localStorage.setItem(KEY, '1');
    answer = () => {
      throw new TypeError('offline');
    };
    startServiceMaintenance();
    assert.ok(notice(), 'shown before the service answered');
    assert.throws(assertAvailable, { code: 'KUVO_MAINTENANCE', status: 503 });

    const paid = mock.fn();
    // The listener sits on the button itself, so a count of zero shows that the click was stopped
    // before it reached its target.
    document.getElementById('pay')!.addEventListener('click', paid);
    document.getElementById('pay')!.click();
    assert.equal(paid.mock.callCount(), 0);

    for (const unclear of [() => status(false, 'v2'), () => status('no'), () => new Response('', { status: 502 })]) {
      answer = unclear;
      await check();
      assert.equal(isActive(), true);
    }

    answer = () => status(false);
    notice()!.querySelector('button')!.click();
    // setImmediate isn't mocked: waiting for it lets the check that the click began settle.
    await new Promise(setImmediate);
    assert.deepEqual([notice(), localStorage.getItem(KEY), reload.mock.callCount()], [null, null, 1]);
    assertAvailable();
  });

  test('begins with a refused request or with the next status read', async () => {
    observe({ error: { code: 'ORDER_NOT_FOUND' } });
    observe(null);
    assert.equal(notice(), null);
    observe({ error: { code: 'KUVO_MAINTENANCE' } });
    assert.ok(notice());

    answer = () => status(false);
    await check();
    answer = () => status(true);
    // Equals CHECK_EVERY_MS, so it fires the timer that the check before left.
    mock.timers.tick(300_000);
    await new Promise(setImmediate);
    assert.ok(notice());
  });
});
