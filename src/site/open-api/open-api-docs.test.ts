/*
 * Tests the open API's page as a whole: its real HTML is loaded into a test document, start is run
 * on it, and the outcome is read from the elements. Only fetch is replaced, so drawing,
 * translation and form handling run as they do in a browser. The helper open must come first in a
 * test, since it builds the document and starts the page; run then fills in and submits the form.
 * Both wait for a visible sign that the asynchronous work is done.
 */
import assert from 'node:assert/strict';
import { readFileSync } from 'node:fs';
import { afterEach, beforeEach, describe, mock, test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import { until } from '../../../tools/testing/until';
import { start } from './open-api-docs';
import { translations } from './open-api-texts';

describe('the open API’s page', () => {
  usePage();
  // The page stores its language here, so a value left by one test would change the texts that the
  // next one expects.
  beforeEach(() => localStorage.clear());
  // Puts the real fetch back, which open replaces each time it is called.
  afterEach(() => mock.restoreAll());

  const $ = <T extends HTMLElement>(selector: string) => document.querySelector<T>(selector)!;
  // Runs of white space become one space, so indented JSON and markup spread over several lines
  // can be compared with a one-line string.
  const text = (selector: string) => $(selector).textContent!.replace(/\s+/g, ' ').trim();

  /** Opens the page, whose service has these operations and answers everything else as given. */
  async function open(paths: object | undefined, answer: () => Response = () => Response.json({})) {
    // Fresh elements carry no listeners from an earlier call, so a test can open the page twice.
    // localStorage and the attributes of the html element itself survive this. The path is
    // relative, so the tests must run from the project's root.
    document.documentElement.innerHTML = readFileSync('src/site/open-api/open-api-docs.html', 'utf8');
    // The caller gets this same array, so requests made after open has returned still appear in
    // it.
    const sent: [address: string, headers: unknown][] = [];
    mock.method(globalThis, 'fetch', async (address: string, options?: RequestInit) => {
      // The description is answered here and left out of the record. With undefined paths, the
      // JSON has no such field at all.
      if (address === '/open-api/openapi.json') return Response.json({ paths });
      sent.push([address, options?.headers]);
      return answer();
    });
    // Scripts that arrive through innerHTML don't run, so the page is started by hand.
    start();
    // start doesn't wait for the endpoint list. What gets drawn there, cards or an error note, has
    // no data-t, so the list is ready once no such element is left in it.
    await until(() => !document.querySelector('#endpoint-list [data-t]'));
    return sent;
  }
  async function run(key: string) {
    $<HTMLInputElement>('[name="api_key"]').value = key;
    // Emptied so that the wait below can't be satisfied by an earlier reply. The page writes the
    // time last, so status and output are in place once it appears.
    $('#response-time').textContent = '';
    // A dispatched event runs the page's submit listener with the form as its target.
    $('#explorer').dispatchEvent(new Event('submit', { cancelable: true }));
    await until(() => text('#response-time'));
    return [text('#response-status'), text('#response-output')];
  }

  test('carries its English texts itself, and shows those of the stored language', async () => {
    const page = readFileSync('src/site/open-api/open-api-docs.html', 'utf8');
    // Finds elements whose data-t is the last attribute and whose content is text without tags.
    // Index 0 of a translation is its English wording, which must equal the text in the HTML.
    for (const [, key, english] of page.matchAll(/ data-t="(\w+)">([^<]*)</g))
      assert.equal(english, translations[key as keyof typeof translations][0], key);
    localStorage.setItem('zavpos_language', 'ko');
    await open({});
    assert.deepEqual([document.documentElement.lang, text('#toggle-key')], ['ko', '표시']);
    // The key becomes readable, so from here on the button offers to hide it.
    $('#toggle-key').click();
    assert.equal($<HTMLInputElement>('[name="api_key"]').type, 'text');
    $<HTMLSelectElement>('#language').value = 'id';
    // Setting a select's value from code fires no event, so the change is announced by hand.
    $('#language').dispatchEvent(new Event('change'));
    // The label is in the new language and still fits the visible key: changing the language
    // doesn't hide it again.
    assert.deepEqual([localStorage.getItem('zavpos_language'), text('#toggle-key')], ['id', 'Sembunyikan']);
    // Each object inherits a property of this name, so a lookup by property would find something.
    // The page has to treat it as an unknown language.
    localStorage.setItem('zavpos_language', 'toString');
    await open({});
    // The html element still had id from the first half of the test, so en shows that the fallback
    // was really applied.
    assert.equal(document.documentElement.lang, 'en');
  });

  test('lists operations by their first tag, as plain text', async () => {
    // The tags in the summary must show up as characters. The second tag must not produce a group
    // of its own.
    const stock = { tags: ['Stock', 'Other'], summary: '<b>All</b>', 'x-required-scope': 'stock:read' };
    // Covers what is left out and what is filled in: parameters is no method, head isn't among
    // those listed, and the post has neither tag, summary nor scope. PUT /c joins Stock although
    // /b lies between them, since groups keep the order in which they first appear.
    await open({ '/a': { parameters: [], get: stock, head: stock }, '/b': { post: {} }, '/c': { put: stock } });
    assert.equal(text('#endpoint-list'), 'Stock GET /a <b>All</b> stock:read PUT /c <b>All</b> stock:read API POST /b');
    // Without paths the grouping throws, and one note takes the place of the list.
    await open(undefined);
    assert.equal(document.querySelectorAll('#endpoint-list .note').length, 1);
  });

  test('sends the typed key with one request, and shows whatever comes back', async () => {
    // A function, because the body of a Response can be read just once and each request needs a
    // new one.
    const refused = () => Response.json({ error: { code: 'INVALID_API_KEY' } }, { status: 401, statusText: 'No' });
    const sent = await open({}, refused);
    // The spaces around the key are typed on purpose: the header expected below has none.
    assert.deepEqual(await run(' kvo_1 '), ['401 No', '{ "error": { "code": "INVALID_API_KEY" } }']);
    const headers = { Authorization: 'Bearer kvo_1', 'Accept-Language': 'en' };
    // Comparing the whole list also proves that one submit sends one request and that opening the
    // page sends none with a key.
    assert.deepEqual(sent, [['http://localhost/open-api/v1/company', headers]]);
    assert.ok($('#response-status').classList.contains('bad'));
    assert.equal(JSON.stringify({ ...localStorage }).includes('kvo_1'), false);

    // This body isn't JSON, so parsing fails after the reply has arrived. The page then shows its
    // network error in place of the 502.
    await open({}, () => new Response('<html>', { status: 502 }));
    const [status, output] = await run('kvo_1');
    assert.equal(status, 'Network error');
    assert.match(output!, /"code": "NETWORK_ERROR"/);
    // The button is released in the same step that shows the failure, so no further wait is
    // needed.
    assert.equal($<HTMLButtonElement>('.run').disabled, false);
  });
});
