import assert from 'node:assert/strict';
import { afterEach, beforeEach, describe, test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import { loadResourceEditorModule } from './module-loader';

const MODULE = { name: 'NalvoSample', file: 'sample.js', methods: ['mount'] };

describe('loading a module that only some screens need', () => {
  usePage();
  /** What the page would fetch. */
  let scripts: HTMLScriptElement[];
  beforeEach(() => {
    scripts = [];
    document.documentElement.dataset['version'] = '0123456789';
    document.head.append = script => scripts.push(script as HTMLScriptElement);
  });
  afterEach(() => {
    Reflect.deleteProperty(globalThis, 'NalvoSample');
    Reflect.deleteProperty(document.head, 'append');
  });
  const finish = (script: HTMLScriptElement | undefined, published: object) => {
    Object.assign(globalThis, { NalvoSample: published });
    script!.onload!(new Event('load'));
  };

  test('happens once, however many ask for it', async () => {
    const loads = [loadResourceEditorModule(MODULE), loadResourceEditorModule(MODULE)];
    finish(scripts[0], { mount: () => {} });
    await Promise.all(loads);
    await loadResourceEditorModule(MODULE);
    assert.equal(scripts.length, 1);
    assert.ok(scripts[0]!.src.endsWith('/sample.js?v=0123456789'), 'a cache may still have that of an older package');
  });

  test('is tried anew after a failure, from the service itself; a module that lacks an operation is one', async t => {
    const read = t.mock.method(globalThis, 'fetch', async () => new Response());
    const load = loadResourceEditorModule(MODULE);
    finish(scripts[0], { other: () => {} });
    await assert.rejects(load, /Check your connection and try again/);
    assert.deepEqual(read.mock.calls[0]!.arguments, [scripts[0]!.src, { cache: 'reload' }]);
    const again = loadResourceEditorModule(MODULE);
    finish(scripts[1], { mount: () => {} });
    await again;
  });
});
