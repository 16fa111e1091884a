/*
 * Holds the build's checks for old browsers to examples on both sides: what must be refused, and
 * lookalikes that must pass. Selectors, calls and styles go through `refuseTooNew` as files, real
 * style sheets through `buildStyles`, and pages through `requireCompatibility`.
 */
import assert from 'node:assert/strict';
import { mkdtempSync, readFileSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { test } from 'node:test';
import { refuseTooNew } from './old-browsers';
import { requireCompatibility } from './pages';
import { buildStyles } from './styles';

test('what an old browser would stop at stops the build', () => {
  const file = join(mkdtempSync(join(tmpdir(), 'old-')), 'script.ts');
  // Writes over the same file each time; the check reads it synchronously, so nothing is left for
  // the next call.
  const check = (kind: 'selector' | 'call' | 'style', source: string) => {
    writeFileSync(file, source);
    refuseTooNew(kind, [file]);
  };
  // The backslash in the last selector keeps `${A}` as text in the written file. What is filled in
  // there could be a list, so it is refused unseen.
  for (const selector of [
    'form :is(a, b)',
    'li:not(:has(b))',
    'i:not([x], :disabled)',
    'i:not(:not(a), b)',
    `i:not($\{A})`,
  ])
    assert.throws(() => check('selector', `$('${selector}')`), /old browsers don't know/, selector);
  // Each `:not` holds one simple selector and the comma stands outside. The space before `has(`
  // tells a conditional from a pseudo-class.
  check('selector', `$('i:not([x]):not(.b), a'); const known = name ? a : has(name, 1);`);
  for (const call of [
    'e=structuredClone(t)',
    'crypto.randomUUID()',
    'AbortSignal.timeout(5)',
    'field.showPicker()',
    '/(?<!in)active/',
  ])
    assert.throws(() => check('call', call), /old browsers don't know/, call);
  // Near misses: an optional call, a `timeout` that is not AbortSignal's, a named group and a
  // lookahead.
  check('call', 'crypto.randomUUID?.();this.timeout(5);JSON.parse(a);list.at(-1);/(?<year>1)(?!0)(?:2)/');
  for (const style of [
    'a{inset:0}',
    'a{color:red;margin-inline:0 auto}',
    'a{border-block:0}',
    ':is(a,b){color:red}',
    'a:not(:not(b),c){color:red}',
    '@supports (gap:0){a{gap:0}}b{content-visibility:auto;contain-intrinsic-size:auto 20rem}',
  ])
    assert.throws(() => check('style', style), /old browsers don't know/, style);
  check(
    'style',
    `a:not(.b):not(.c),d{margin:0 auto;margin-inline-start:0;clip-path:inset(50%);contain-intrinsic-size:20rem}
    @supports (contain-intrinsic-size:auto 1px){a{color:red}b{contain-intrinsic-size:auto 20rem}}`,
  );
});

test('style sheets are built for old Safari too, and not at all with what web views drop', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'styles-'));
  const source = join(folder, 'source.css');
  const built = async (style: string) => {
    writeFileSync(source, style);
    await buildStyles(new Map([['built.css', source]]), folder);
    return readFileSync(join(folder, 'built.css'), 'utf8');
  };
  // The source has no prefixes, so both must come from the build.
  assert.match(
    await built('input { appearance: none; user-select: none; }'),
    /-webkit-appearance.*-webkit-user-select/,
  );
  await assert.rejects(built('a { padding-inline: 0; }'), /built\.css: old browsers don't know/);
});

test('a page loads what old browsers lack before its other scripts', () => {
  const compat = '<script defer src="/web-view-compat.js"></script>';
  const page = '<script src="/early.js" async></script>%<script defer src="/app.js"></script>';
  // The `%` marks where the compatibility script goes. `early.js` may precede it, being async;
  // without the replacement `/app.js` comes first and is refused.
  requireCompatibility('a.html', page.replace('%', compat));
  requireCompatibility('a.html', '<p>No script</p>');
  assert.throws(() => requireCompatibility('a.html', page), /before \/app\.js/);
});
