import assert from 'node:assert/strict';
import { test } from 'node:test';
import { render, url } from './table-qr-print';

const store = { name: 'Kopi Senja', public_id: 's7' };
const table = { name: 'A8', code: 'A8' };

test('a table has an address only where customers can reach its outlet', () => {
  const message = 'Refresh outlet data before printing this table QR.';
  assert.equal(url('https://pos.example', store, table), url('https://pos.example/', store, table));
  assert.throws(() => url('ftp://pos.example', store, table), { message });
  assert.throws(() => url('https://me:secret@pos.example', store, table), { message });
  assert.throws(() => url('https://pos.example', { ...store, public_id: '' }, table), { message });
  assert.throws(() => url('https://pos.example', store, { name: 'A8', code: ' ' }), { message });
});

test('the code takes as much of the paper as it can', () => {
  const sizes = [58, 76, undefined, 80, '80', 112].map(paperWidth => {
    // Long enough for 41 modules a side.
    const ticket = render({
      base: 'https://pos.example',
      store: { ...store, public_id: 's'.repeat(20) },
      table,
      paperWidth,
    });
    return [ticket.paperWidth, ticket.width, ticket.height].join(' ');
  });
  assert.deepEqual(sizes, [...Array(3).fill('58 384 515'), ...Array(3).fill('80 576 711')]);
});
