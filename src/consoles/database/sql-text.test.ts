/*
 * Checks the pure parts of the database console without a server or a page: reading the first
 * keyword and the parameters, building statement templates, wording export progress and ordering
 * preview columns. The expected strings are compared in full, so a change of spacing, quoting or
 * wording shows up here.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { phaseText } from './database-exports';
import { impactSection } from './sql-console';
import { sqlKeyword, sqlParameters, sqlTemplate } from './sql-text';

test('the first word decides, behind any comments', () => {
  const keywords = {
    '-- a note\nUPDATE items SET name = 1': 'UPDATE',
    '/* one */ /* two */delete from items': 'DELETE',
    '  with x as (select 1) select 1': 'WITH',
    '(SELECT 1)': '',
    '': '',
  };
  for (const [sql, keyword] of Object.entries(keywords)) assert.equal(sqlKeyword(sql), keyword, sql);
  assert.deepEqual(sqlParameters(' '), []);
  assert.throws(() => sqlParameters(','), /valid JSON/);
});

test('templates filter by the whole key, in its own order', () => {
  const column = (name: string, pk = 0, hidden = 0) => ({ name, pk, hidden });
  // The keys are listed against their `pk` order, the name holds quotes that must be doubled, and
  // `sum` is hidden, so only `text` can be written.
  const table = {
    name: 'a "b"',
    columns: [column('second', 2), column('first', 1), column('text'), column('sum', 0, 2)],
  };
  // One null for the column being set and two for the keys: three, in the order of the question
  // marks.
  assert.deepEqual(sqlTemplate('UPDATE', table), {
    sql: 'UPDATE "a ""b""" SET "text" = ?\nWHERE "first" = ? AND "second" = ?;',
    parameters: [null, null, null],
  });
  assert.equal(sqlTemplate('UPDATE', { name: 'k', columns: [column('id', 1)] }), 'No editable column found.');
  assert.match(String(sqlTemplate('DELETE', { name: 'k', columns: [column('x')] })), /no primary key/);
  assert.equal(sqlTemplate('SELECT', undefined), 'Choose a table first.');
});

test('an export tells only what it knows', () => {
  assert.equal(phaseText({ phase: 'snapshot' }), 'Membuat cadangan SQLite yang konsisten');
  assert.equal(phaseText({ phase: 'dumping', rows: 1200 }), 'Menulis dump SQL · 1,200 baris');
  assert.equal(phaseText(), 'Menyiapkan ekspor');
});

test('each side of a preview has its own columns, the changed ones first', () => {
  const impact = { table: 'options', removed_or_updated: 1, added_or_updated: 1 };
  const markup = impactSection({ ...impact, before: [{ id: 1, name: 'Ice' }], after: [{ id: 1, title: 'Ice' }] });
  // A heading cell may come with or without attributes; each match fills one of the two groups.
  const heads = [...markup.matchAll(/<th>([^<]*)|<th [^>]*>([^<]*)/g)].map(([, head, figure]) => head ?? figure);
  assert.deepEqual(heads, ['name', 'id', 'title', 'id']);
});
