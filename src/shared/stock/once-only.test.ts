/*
 * Plays through lost replies and checks that a document is stored once, and that a stored document
 * is recognised although the service writes it differently. The service helper joins onceOnly and
 * wasSaved around a list in memory, so the length of that list shows how often something was
 * booked. The other tests call wasSaved directly with a stored document and a sent one.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Services } from '../screen/services';
import { onceOnly } from './once-only';
import { type SentDocument, wasSaved } from './saved-document';

const purchase = {
  status: 'posted',
  ingredient_reason: 'purchase',
  document_time: 1000,
  lines: [{ ingredient_id: 7, quantity: 10, unit_cost: 18_000, unit_name: 'l' }],
} satisfies SentDocument;

/** A service whose replies get lost as told: before it has heard of the request, or after. */
function service(lost: ('before' | 'after' | 'never')[]) {
  // One just like the purchase is there from the start. Its id 1 is among the knownIds below, so
  // it must not count as the one just sent.
  const documents = [{ ...purchase, id: 1, item_count: 1 }];
  let isReachable = true;
  const api = (async (url: string) => {
    if (!isReachable) throw new TypeError('Failed to fetch');
    // "/documents/2" gives 2, while "/list" has no third part and gives NaN, which leads to the
    // whole list.
    const id = Number(url.split('/')[2]);
    return { data: id ? documents.find(document => document.id === id) : documents };
  }) as Services['api'];
  // String stands in for the translation and returns the English text, which the last test
  // matches. Each service has one sendOnce, as the unheard request is remembered inside it.
  const sendOnce = onceOnly(String);
  return {
    documents,
    // Cuts off only the reading of records; send goes by its fates and still stores while this is
    // off.
    reach: (on: boolean) => (isReachable = on),
    finish: (document: SentDocument) =>
      sendOnce({
        text: JSON.stringify(document),
        async send() {
          // When the fates run out this is undefined, which stores and then fails like 'after', so
          // a send too many shows up as one more document.
          const fate = lost.shift();
          if (fate !== 'before')
            documents.push({
              ...purchase,
              ...document,
              id: documents.length + 1,
              item_count: document.lines.length,
            } as never);
          if (fate !== 'never') throw new TypeError('Failed to fetch');
        },
        // Bound to the document of its own request, so a later press can still ask after the
        // earlier one.
        wasDone: () =>
          wasSaved(api, { path: '/documents', listPath: '/list', id: null, knownIds: new Set([1]) }, document),
      }),
  };
}

test('a document whose reply got lost is booked once, however often "Finish" is pressed', async () => {
  const found = service(['after']);
  await found.finish(purchase);
  assert.equal(found.documents.length, 2, 'one like it from before is not taken for it');

  const unreachable = service(['after']);
  unreachable.reach(false);
  await assert.rejects(unreachable.finish(purchase));
  // Looking for the first request fails, and that failure ends the call before send is reached.
  await assert.rejects(unreachable.finish(purchase), 'nothing more goes out before it is known');
  unreachable.reach(true);
  await unreachable.finish(purchase);
  assert.equal(unreachable.documents.length, 2);

  // The first request never arrived and is not found, so the second press does send: one from
  // before and one new make 2.
  const never = service(['before', 'never']);
  await assert.rejects(never.finish(purchase));
  await never.finish(purchase);
  assert.equal(never.documents.length, 2);
});

test('a document is known by what the service makes of it: rounded quantities, and what a count has changed', async () => {
  const stored = { ...purchase, id: 2, item_count: 2 };
  const api = (async (url: string) => ({ data: url === '/list' ? [stored] : stored })) as Services['api'];
  const place = { path: '/documents', listPath: '/list', id: null, knownIds: new Set<number>() };
  const isThere = (lines: object[]) => wasSaved(api, place, { ...purchase, lines });
  const line = { item_id: 7, unit_cost: 3500 };
  // The service rounds 0.1234567 to 0.123457. For the counted line the count is compared, 1201 / 3
  // against 400.333333, and the quantities -100 and 0 play no part.
  stored.lines = [
    { ...line, quantity: 0.123457, counted_quantity: null },
    { ...line, quantity: -100, counted_quantity: 400.333333 },
  ] as never;
  const counted = { ...line, quantity: 0, counted_quantity: 1201 / 3 };
  assert.ok(await isThere([{ ...line, quantity: 0.1234567 }, counted]));
  assert.ok(await isThere([counted, { ...line, quantity: 0.1234567 }]), 'nobody promises the order of its lines');
  assert.ok(!(await isThere([{ ...line, quantity: 0.12346 }, counted])));
});

test('what goes out may be stored below 0, at a price to the cent; only a correction means its sign', async () => {
  const isThere = (stock_reason: string) => {
    const document = { status: 'posted', document_time: 1000, stock_reason };
    const stored = { ...document, id: 2, item_count: 1, lines: [{ item_id: 7, quantity: -5, unit_cost: 33.33 }] };
    const api = (async (url: string) => ({ data: url === '/list' ? [stored] : stored })) as Services['api'];
    const place = { path: '/documents', listPath: '/list', id: null, knownIds: new Set<number>() };
    // Without their signs -5 and 5 agree, and 100 / 3 rounds to 33.33. An adjustment keeps the
    // sign, so there they differ.
    return wasSaved(api, place, { ...document, lines: [{ item_id: 7, quantity: 5, unit_cost: 100 / 3 }] });
  };
  assert.deepEqual(await Promise.all(['return', 'loss', 'adjustment'].map(isThere)), [true, true, false]);
});

test('a draft of which only the notes or the supplier were changed is saved when these are there', async () => {
  // With an id the draft is read directly and no list is searched. Supplier '3' equals 3 as a
  // number, while null counts as 0 and differs.
  const stored = { ...purchase, status: 'draft', supplier_id: 3, notes: 'Two crates' };
  const api = (async () => ({ data: stored })) as unknown as Services['api'];
  const place = { path: '/documents', listPath: '/list', id: 9, knownIds: new Set<number>() };
  const isThere = (changed: object) => wasSaved(api, place, { ...stored, ...changed });
  assert.deepEqual(
    await Promise.all([{}, { supplier_id: '3' }, { supplier_id: null }, { notes: 'One crate' }].map(isThere)),
    [true, true, false, false],
  );
});

test('what was changed after a lost reply does not become a second document', async () => {
  const { documents, reach, finish } = service(['after']);
  // Keeps the first press from finding its document, so the request is still unheard when the
  // changed one comes.
  reach(false);
  await assert.rejects(finish(purchase));
  reach(true);
  await assert.rejects(
    finish({ ...purchase, lines: [{ ingredient_id: 7, quantity: 11, unit_cost: 1 }] }),
    /already saved/,
  );
  assert.equal(documents.length, 2);
});
