import assert from 'node:assert/strict';
import { test } from 'node:test';
import { esc, html, raw } from './html';

test('text is escaped, markup is kept, nothing leaves nothing', () => {
  const name = `<b title='x'>"Es & Teh"</b>`;
  assert.equal(html`<li>${name}</li>`, '<li>&lt;b title=&#39;x&#39;&gt;&quot;Es &amp; Teh&quot;&lt;/b&gt;</li>');
  const rows = ['a', 'b'].map(row => html`<li>${row}</li>`);
  assert.equal(html`<ul>${raw(rows)}${raw(false)}${null}${0}${false}</ul>`, '<ul><li>a</li><li>b</li>0</ul>');
  assert.equal(esc(null), '');
});

test('a forgotten escape and a doubled one do not compile', () => {
  const markup = html`<i></i>`;
  // @ts-expect-error markup goes in through raw
  html`${markup}`;
  // @ts-expect-error text is not markup
  raw('<i></i>' as string);
  // @ts-expect-error nor does it become markup in a record of one's own
  html`${{ markup: '<i></i>' }}`;
});
