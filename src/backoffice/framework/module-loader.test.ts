/*
 * Checks that a module is loaded once for several callers and can be asked for again after a
 * failure. No network is involved: fetch is replaced and scripts are collected instead of added to
 * the page. The helper finish then plays the browser's part by publishing an object and firing
 * onload.
 */
import assert from 'node:assert/strict';
import { afterEach, beforeEach, describe, type TestContext, test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import { until } from '../../../tools/testing/until';
import { loadResourceEditorModule } from './module-loader';

const MODULE = { name: 'NalvoSample', file: 'sample.js', methods: ['mount'] };

describe('loading a module that only some screens need', () => {
  usePage();
  /** What the page would fetch. */
  let scripts: HTMLScriptElement[];
  // The arguments of each fetch, to check that the script was asked for past the cache.
  let renewed: unknown[];
  beforeEach(t => {
    scripts = [];
    renewed = [];
    (t as TestContext).mock.method(globalThis, 'fetch', async (...asked: unknown[]) => {
      renewed.push(asked);
      return new Response();
    });
    document.documentElement.dataset['version'] = '0123456789';
    // Set on the head element itself, where it hides the inherited method; deleting it afterwards
    // brings that one back.
    document.head.append = script => scripts.push(script as HTMLScriptElement);
  });
  afterEach(() => {
    // A published object left behind would count as loaded in the next test, and no script would
    // be asked for.
    Reflect.deleteProperty(globalThis, 'NalvoSample');
    Reflect.deleteProperty(document.head, 'append');
  });
  const finish = async (index: number, published: object) => {
    // The script is added after the fetch has settled, so it has to be waited for. The object must
    // be there before onload runs, as the loader looks for it then.
    await until(() => scripts.length > index);
    Object.assign(globalThis, { NalvoSample: published });
    scripts[index]!.onload!(new Event('load'));
  };

  test('happens once, however many ask for it', async () => {
    const loads = [loadResourceEditorModule(MODULE), loadResourceEditorModule(MODULE)];
    await finish(0, { mount: () => {} });
    await Promise.all(loads);
    // Now the object is on the page, so this call ends without another script.
    await loadResourceEditorModule(MODULE);
    assert.equal(scripts.length, 1);
    assert.ok(scripts[0]!.src.endsWith('/sample.js?v=0123456789'), 'a cache may still have that of an older package');
    assert.deepEqual(renewed, [[scripts[0]!.src, { cache: 'no-cache' }]]);
  });

  test('is tried anew after a failure; a module that lacks an operation is one', async () => {
    const load = loadResourceEditorModule(MODULE);
    // The script arrives but its object has no mount, which is treated like a failed load.
    await finish(0, { other: () => {} });
    await assert.rejects(load, /Check your connection and try again/);
    const again = loadResourceEditorModule(MODULE);
    await finish(1, { mount: () => {} });
    await again;
  });
});
