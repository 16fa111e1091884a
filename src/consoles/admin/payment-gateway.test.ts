/*
 * Drives the gateway panel through its real markup with fetch replaced, and checks what is sent
 * and what stays on the page. The first two tests need no page: they compare reply shapes and
 * status tones. The others bind the panel, load it, type or choose something, and often change the
 * stored answer before submitting, as another administrator would. Handlers run asynchronously and
 * return nothing to wait for, so short timers let them finish before the assertions.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import { paymentGateway } from '../../../sandbox/console/panels/payment-gateway';
import { usePage } from '../../../tools/testing/page-globals';
import { $ } from '../shell/markup';
import { bindDoku, leaveDoku, loadDoku } from './payment-gateway';
import { dokuStatusClass } from './payment-gateway-lists';
import { normalizeDokuResponse } from './payment-gateway-reply';

// One shape is read first and its main values are checked by hand; the other shapes must then give
// an equal result, down to the defaults.
test("the gateway's settings read the same in every shape that the service has answered in", () => {
  const settings = { enabled: true, environment: 'production', credentials_configured: true };
  // The ids are numbers here, while the normalized rows hold them as text.
  const company = { company_id: 7, brand_name: 'Warung Ani', store_count: 1, qris_enabled: true };
  const store = {
    store_id: 9,
    company_id: 7,
    store_name: 'Satu',
    config: { payout_reference: 'P-1' },
    status: 'active',
  };
  // The settings name no platform fee, so the 20 asserted below is the default. The outlet has no
  // company_name either: 'Warung Ani' is found through company_id 7.
  const expected = normalizeDokuResponse({ configuration: settings, companies: [company], stores: [store] });
  assert.equal(expected.environment, 'production');
  assert.equal(expected.platformMarkupBps, 20);
  assert.deepEqual(
    [expected.companies[0]!.qrisEnabled, expected.stores[0]!.companyName, expected.stores[0]!.payoutReference],
    [true, 'Warung Ani', 'P-1'],
  );
  // Between them these reach the flat reply, the wrapper and "config", as well as the other list
  // names. In the last one the outlet precedes its company, so the order of a mixed list must not
  // matter, and the row without an id must vanish.
  const shapes = {
    'lists within the settings': { ...settings, tenants: [company], outlets: [store] },
    'one list of merchants': { provider_config: settings, merchants: [company, store] },
    'settings below "config"': {
      config: { provider: 'doku', ...settings },
      merchants: [store, company, { name: 'no id' }],
    },
  };
  for (const [shape, reply] of Object.entries(shapes)) assert.deepEqual(normalizeDokuResponse(reply), expected, shape);
  // Null, text and a number must not throw, and an unknown environment must not pass for
  // production.
  for (const nothing of [null, 'busy', 0, { environment: 'staging' }]) {
    const { environment, companies, enabled } = normalizeDokuResponse(nothing);
    assert.deepEqual([environment, companies, enabled], ['sandbox', [], false]);
  }
});

// The words are those of the status tiles and of stored rows. 'Inactive' must not be taken for
// 'active', nor 'Checkout missing' for 'Checkout ready'.
test('a state that only waits is no failure', () => {
  const tones = {
    good: ['Checkout ready', 'active', 'Enabled'],
    warn: ['Inactive', 'Manual', 'Prepared', 'pending', 'unconfigured'],
    bad: ['Checkout missing', 'suspended', 'failed'],
  };
  for (const [tone, texts] of Object.entries(tones))
    for (const text of texts) assert.equal(dokuStatusClass(text), tone, text);
});

describe('the settings of the gateway', () => {
  usePage(`${paymentGateway}<div id="toast"></div>`);

  // Two ways for a row to reach the wrong environment are tried: submitting while the new settings
  // are still on their way, and submitting after they failed to load.
  test('while another environment is chosen, nothing is written to the one before, also when it can not be read', async t => {
    const settled = () => new Promise(done => setTimeout(done, 5));
    const sent: string[] = [];
    // Holds back the production answer, so that the test decides when the load ends and whether it
    // succeeds.
    let answer: ((reply: Response) => void) | undefined;
    const replyOf = (environment: string) => {
      const stores = [{ store_id: 9, store_name: 'Satu' }];
      return Response.json({ data: { environment, companies: [{ company_id: 7, brand_name: 'Ani' }], stores } });
    };
    // A write is recorded by its environment alone. Reads of production wait for answer; other
    // reads get the sandbox at once.
    t.mock.method(globalThis, 'fetch', async (url: string, { method = 'GET', body }: RequestInit = {}) => {
      if (method !== 'GET') sent.push(JSON.parse(String(body)).environment);
      else if (url.includes('production')) return new Promise<Response>(reply => (answer = reply));
      return replyOf('sandbox');
    });
    bindDoku();
    await loadDoku();
    // Looked up anew each time, because drawing the list may replace the form or leave none.
    const row = () => $<HTMLFormElement>('#doku-stores form')!;
    const submit = async () => {
      row()?.dispatchEvent(new Event('submit', { bubbles: true, cancelable: true }));
      await settled();
    };
    const choose = (environment: string) => {
      const field = $<HTMLSelectElement>('#doku-environment')!;
      field.value = environment;
      field.dispatchEvent(new Event('change'));
    };
    // Searching draws the rows again, which must neither unlock them nor bring back forgotten
    // ones.
    const search = () => $('#doku-store-search')!.dispatchEvent(new Event('input'));

    // From here to the answer, the rows on the page are still those of the sandbox.
    choose('production');
    search();
    assert.ok($<HTMLInputElement>('[name="merchantId"]', row())!.disabled);
    await submit();
    // The load of production fails now, after the sandbox settings have been forgotten.
    answer!(new Response('{}', { status: 500 }));
    await settled();
    search();
    assert.equal(row(), null);
    // The badge and the notes described the sandbox, so they must not stand beside the other
    // choice.
    assert.deepEqual(
      ['environment-badge', 'fallback-notice', 'global-updated'].map(name => $(`#doku-${name}`)!.textContent),
      ['', '', ''],
    );
    assert.deepEqual(sent, []);

    // The same choice again, this time answered, to show that the lock ends with a successful
    // load.
    choose('production');
    answer!(replyOf('production'));
    await settled();
    await submit();
    // Saving a row first reads what is stored, and that read waits as well; the write follows this
    // second answer.
    answer!(replyOf('production'));
    await settled();
    assert.deepEqual(sent, ['production']);
  });

  // Both decimal marks must mean the same: 0.25 percent is 25 basis points.
  test('a platform fee may be typed with a comma', async t => {
    const sent: number[] = [];
    t.mock.method(globalThis, 'fetch', async (_: string, { method = 'GET', body }: RequestInit = {}) => {
      if (method === 'PUT') sent.push(JSON.parse(String(body)).platform_fee_bps);
      return Response.json({ data: { environment: 'sandbox' } });
    });
    bindDoku();
    const fee = $<HTMLInputElement>('#doku-platform-fee')!;
    assert.equal(fee.type, 'text');
    // The third text is no number and must be refused; the empty one counts as a fee of 0.
    for (const typed of ['0,25', '0.25', '2,5x', '']) {
      await loadDoku();
      fee.value = typed;
      $('#doku-global-form')!.dispatchEvent(new Event('submit', { cancelable: true }));
      await new Promise(done => setTimeout(done, 5));
    }
    // Three writes for four attempts: '2,5x' sent nothing.
    assert.deepEqual(sent, [25, 25, 0]);
  });

  // Two edits meet changes made elsewhere, one in an outlet row and one in the general settings.
  // Each save must carry what was typed here and keep what was changed there.
  test('nobody undoes what somebody else has changed meanwhile', async t => {
    const sent: Record<string, unknown>[] = [];
    const store = {
      store_id: 9,
      store_name: 'Satu',
      external_subaccount_id: 'OLD',
      split_rule_id: 'S',
      status: 'active',
    };
    // Replaced further down, so that later reads see another administrator's change.
    let stored = { environment: 'sandbox', enabled: true, checkout_enabled: false, stores: [store] };
    t.mock.method(globalThis, 'fetch', async (_: string, { method = 'GET', body }: RequestInit = {}) => {
      if (method === 'PUT') sent.push(JSON.parse(String(body)));
      return Response.json({ data: stored });
    });
    bindDoku();
    await loadDoku();
    const mapping = $<HTMLFormElement>('#doku-stores form')!;
    const field = (name: string) => mapping.elements.namedItem(name) as HTMLInputElement;
    field('withdrawalsEnabled').checked = true;
    field('withdrawalsEnabled').dispatchEvent(new Event('change', { bubbles: true }));
    // Neither change touches a field that is edited here: the subaccount ID still shows OLD, and
    // the checkout box is still off.
    stored = { ...stored, checkout_enabled: true, stores: [{ ...store, external_subaccount_id: 'NEW' }] };
    // Read as 0.3 percent, which is sent as 30 basis points.
    $<HTMLInputElement>('#doku-platform-fee')!.value = '0,3';
    for (const form of [mapping, $('#doku-global-form')!])
      form.dispatchEvent(new Event('submit', { bubbles: true, cancelable: true }));
    await new Promise(done => setTimeout(done, 20));
    // The two saves overlap, so the bodies are told apart by a key that just one of them has, not
    // by their order.
    const [row, settings] = ['withdrawals_enabled', 'checkout_enabled'].map(name => sent.find(body => name in body)!);
    assert.deepEqual([row!['external_subaccount_id'], row!['withdrawals_enabled']], ['NEW', true]);
    assert.deepEqual([settings!['checkout_enabled'], settings!['platform_fee_bps']], [true, 30]);
  });

  // The check must look at the merged row, not just at the page: the split rule was there when the
  // box was ticked and is gone when the row is saved.
  test('managed QRIS stays off where somebody else has taken the split rule away meanwhile', async t => {
    const writes: unknown[] = [];
    const store = { store_id: 5, store_name: 'Lima', external_subaccount_id: 'SUB', split_rule_id: 'S' };
    let stores = [store];
    t.mock.method(globalThis, 'fetch', async (_: string, { method = 'GET' }: RequestInit = {}) => {
      if (method === 'PUT') writes.push(method);
      return Response.json({ data: { environment: 'sandbox', stores } });
    });
    bindDoku();
    await loadDoku();
    const field = $<HTMLInputElement>('#doku-stores [name="splitRuleId"]')!;
    // As when it was typed there: it no longer follows its attribute.
    field.value = 'S';
    const qris = $<HTMLInputElement>('#doku-stores [name="qrisEnabled"]')!;
    qris.checked = true;
    qris.dispatchEvent(new Event('change', { bubbles: true }));
    // The rule was not edited here, so its removal wins over the 'S' still in the field.
    stores = [{ ...store, split_rule_id: '' }];
    qris.form!.dispatchEvent(new Event('submit', { bubbles: true, cancelable: true }));
    await new Promise(done => setTimeout(done, 20));
    // The refusal comes before the write, so nothing is sent.
    assert.deepEqual(writes, []);
    assert.match(document.body.textContent!, /Enter the onboarding-provided split rule ID/);
    // The field must show the empty value that was refused and have the focus, ready for a new ID.
    assert.deepEqual([document.activeElement === field, field.value], [true, '']);
  });

  // Two places hold unsaved text while a third is saved: a credential in the general form and a
  // reference in another row.
  test('the save of a row takes nothing away that is being typed elsewhere', async t => {
    const settled = () => new Promise(done => setTimeout(done, 20));
    const sent: Record<string, object>[] = [];
    const stores = [
      { store_id: 9, store_name: 'Satu' },
      { store_id: 8, store_name: 'Dua' },
    ];
    t.mock.method(globalThis, 'fetch', async (_: string, { method = 'GET', body }: RequestInit = {}) => {
      if (method === 'PUT') sent.push(JSON.parse(String(body)));
      return Response.json({ data: { environment: 'sandbox', stores } });
    });
    bindDoku();
    await loadDoku();
    const type = (selector: string, value: string) => {
      const field = $<HTMLInputElement>(selector)!;
      field.focus();
      field.value = value;
      field.dispatchEvent(new Event('input', { bubbles: true }));
      return field;
    };
    const submit = (selector: string) =>
      $(selector)!.dispatchEvent(new Event('submit', { bubbles: true, cancelable: true }));
    type('#doku-client-id', 'KUVO');
    submit('[data-doku-store="9"]');
    // Typed while the save of the first row is still running, so the redraw that follows it meets
    // a focused field.
    const reference = type('[data-doku-store="8"] [name="payoutReference"]', 'BCA-1');
    await settled();
    // The very same element must still have the focus; an equal copy would interrupt the typing.
    assert.equal(document.activeElement, reference);
    assert.equal(reference.value, 'BCA-1');
    submit('#doku-global-form');
    await settled();
    // Just the credential that was typed is sent. The blank ones are left out, so the stored ones
    // stay.
    assert.deepEqual(sent.at(-1)!['credentials'], { client_id: 'KUVO' });
    assert.equal($<HTMLInputElement>('#doku-client-id')!.value, '');

    // Saving the general form reloads the whole panel, but for the same environment, so text typed
    // in a row survives that too.
    assert.equal(reference.value, 'BCA-1');
    reference.blur();
    // Leaving is what discards unsaved text; a plain reload would have kept it.
    leaveDoku();
    await loadDoku();
    const shown = $<HTMLInputElement>('[data-doku-store="8"] [name="payoutReference"]')!;
    assert.equal(shown.value, '', 'whoever comes back sees what is stored');
  });
});
