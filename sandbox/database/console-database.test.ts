import assert from 'node:assert/strict';
import { readdirSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { after, before, describe, test } from 'node:test';
import Database from 'better-sqlite3';
import { demoBusiness } from '../service/demo/demo-business';
import { openService } from '../service/open-service';
import type { Service } from '../service/service';
import type { ConsoleDatabase } from './console-database';

const OPERATOR = 90;

describe("the console's copy of the database", () => {
  let service: Service;
  let database: ConsoleDatabase;
  let close: () => void;
  before(async () => {
    ({ service, close } = await openService(':memory:', demoBusiness()));
    database = service.database();
  });
  after(() => close());
  const read = async (sql: string) => (await database.query({ sql, parameters: [] }, 100)).rows;
  const refusal = (work: Promise<unknown>) =>
    work.then(
      () => 'done',
      error => String(error.body?.error?.message ?? error.message),
    );

  test('has real tables, and takes over what is newer', async () => {
    const { tables } = await database.schema();
    const items = tables.find(({ name }) => name === 'items')!;
    assert.equal(items.row_count, service.records.count('items'));
    assert.ok(items.foreign_keys.some(({ table, from }) => table === 'stores' && from === 'store_id'));
    const first = service.records.first('items', {})!;
    service.records.change('items', first, { name: 'Kopi Baru' });
    await database.schema();
    assert.deepEqual(await read(`SELECT name FROM items WHERE id = ${first.id}`), [{ name: 'Kopi Baru' }]);
    const page = await database.rows('items', { page: 99, limit: 50, q: 'kopi baru', direction: 'asc' });
    assert.deepEqual([page.total, page.page, page.pages], [1, 1, 1]);
  });

  test('holds no secret, however a query cuts it up', async () => {
    const [row] = await read(
      'SELECT substr(password_hash, 1, 9) AS a, pos_pin_hash AS b FROM users WHERE pos_pin_hash IS NOT NULL LIMIT 1',
    );
    assert.deepEqual(row, { a: '[REDACTED', b: '[REDACTED]' });
  });

  test('a read changes nothing, writes no file, and ends', async () => {
    const target = join(dirname(database.file), 'stolen.sqlite');
    for (const sql of [
      "REPLACE INTO items (id, name) VALUES (1, 'x')",
      'WITH one AS (SELECT 1) DELETE FROM items RETURNING id',
      `VACUUM INTO '${target}'`,
      `ATTACH '${target}' AS other`,
      'SELECT 1; SELECT 2',
    ])
      assert.notEqual(await refusal(read(sql)), 'done', sql);
    assert.ok(!readdirSync(dirname(database.file)).includes('stolen.sqlite'));
    const endless = 'WITH RECURSIVE c(n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM c) SELECT count(*) FROM c';
    const ended = refusal(read(endless));
    assert.equal((await read('SELECT 1 AS one')).length, 1);
    assert.match(await ended, /stopped after 5 seconds/);
  });

  test('a change is rehearsed, then made once, and the copy from before is kept', async () => {
    const [old] = await read('SELECT id, general_price AS price FROM options WHERE general_price > 0 LIMIT 1');
    const sql = 'UPDATE options SET general_price = general_price * 1.1 WHERE id = ?';
    const statement = { sql, parameters: [old!['id']!] };
    const preview = await database.preview(statement, OPERATOR);
    assert.deepEqual([preview.changes, preview.affected_tables], [1, ['options']]);
    const priceNow = async () =>
      (await read(`SELECT general_price AS price FROM options WHERE id = ${old!['id']}`))[0]!['price'];
    assert.equal(await priceNow(), old!['price']);
    const raised = Number(old!['price']) * 1.1;
    assert.ok(Math.abs(Number(preview.impact[0]!.after[0]!['general_price']) - raised) < 0.01);
    const held = database.previewOf(preview.token, OPERATOR);
    const [once, again] = await Promise.all([database.commit(held), database.commit(held)]);
    assert.deepEqual(once, again);
    assert.ok(Math.abs(Number(await priceNow()) - raised) < 0.01);
    const backup = new Database(join(dirname(database.file), 'backups', once.backup_name), { readonly: true });
    assert.equal(
      backup.prepare('SELECT general_price FROM options WHERE id = ?').pluck().get(old!['id']),
      old!['price'],
    );
    backup.close();
  });

  test('rows that have changed since the preview keep it from being made', async () => {
    const statement = { sql: 'DELETE FROM members WHERE id = (SELECT min(id) FROM members)', parameters: [] };
    const preview = await database.preview(statement, OPERATOR);
    assert.ok(preview.total_changes >= preview.changes);
    const member = service.records.get(
      'members',
      Number(preview.impact.find(({ table }) => table === 'members')!.before[0]!['id']),
    )!;
    service.records.change('members', member, { name: 'Ganti Nama' });
    await database.schema();
    const held = database.previewOf(preview.token, OPERATOR);
    assert.match(await refusal(database.commit(held)), /changed since the preview/);
    assert.match(
      await refusal(database.preview({ sql: 'DELETE FROM system_request_logs', parameters: [] }, OPERATOR)),
      /done|alone/,
    );
  });

  test('a definition shows as it was and as it becomes', async () => {
    const preview = async (sql: string) => database.preview({ sql, parameters: [] }, OPERATOR);
    const made = await preview('CREATE TABLE notes (id INTEGER PRIMARY KEY, text TEXT)');
    assert.deepEqual([made.schema_before, made.schema_after?.length], [[], 1]);
    const gone = await preview('DROP TABLE coupons');
    assert.deepEqual(gone.schema_after, []);
    assert.ok(gone.impact.some(({ table, removed_or_updated }) => table === 'coupons' && removed_or_updated > 0));
    assert.match(await refusal(preview('VACUUM')), /Only INSERT/);
  });
});
