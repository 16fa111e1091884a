/*
 * Checks which menus are written to storage, for how long they can be read back, and when a kept
 * one is removed. Times are passed in where age matters, so no clock has to be faked.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { PublicMenuReply } from '../../shared/records';
import { rememberCatalog, savedCatalog } from './saved-menu';

const KEY = 'kuvo.public-menu.v1.shop.en.takeaway';
const DAY = 86_400_000;
/**
 * The fields unknown and coupons are not on the list of public ones and must be missing from the
 * stored text.
 */
const menu = { store: { name: 'Menteng' }, items: [], unknown: 1, coupons: [{}] } as unknown as PublicMenuReply;

function newStorage(): Storage & Map<string, string> {
  const values = new Map<string, string>();
  return Object.assign(values, {
    getItem: (key: string) => values.get(key) ?? null,
    setItem: (key: string, text: string) => void values.set(key, text),
    removeItem: (key: string) => void values.delete(key),
  }) as unknown as Storage & Map<string, string>;
}

test('a menu is kept for a day, without anything about its guest', () => {
  const storage = newStorage();
  assert.equal(rememberCatalog(storage, KEY, menu, 1000), true);
  assert.equal(storage.get(KEY), '{"at":1000,"value":{"store":{"name":"Menteng"},"items":[]}}');
  // Exactly a day is still accepted here; a menu from the future is not.
  for (const [now, isThere] of [
    [1000 + DAY, true],
    [1001 + DAY, false],
    [999, false],
  ] as const)
    assert.equal(savedCatalog(storage, KEY, now) !== null, isThere, String(now));
  storage.set(KEY, '{broken');
  assert.equal(savedCatalog(storage, KEY), null);
});

test('a guest with an own menu takes the kept one away; one that is too long leaves it', () => {
  for (const own of [{ member: { id: 1 } }, { work_context: {} }, { guest_qr_session: {} }]) {
    const storage = newStorage();
    rememberCatalog(storage, KEY, menu);
    assert.equal(rememberCatalog(storage, KEY, { ...menu, ...own } as PublicMenuReply), false);
    assert.equal(storage.has(KEY), false);
  }
  const storage = newStorage();
  rememberCatalog(storage, KEY, menu, 5);
  // The language alone fills the limit, so the whole text exceeds it. Nothing is written, and the
  // menu of time 5 stays readable.
  assert.equal(rememberCatalog(storage, KEY, { ...menu, language: 'x'.repeat(1_048_576) }, 6), false);
  assert.ok(savedCatalog(storage, KEY, 7));
  // Spreading the map copies just the three storage functions, of which setItem is then made to
  // throw.
  const full = { ...newStorage(), setItem: () => assert.fail('no room') } as unknown as Storage;
  assert.equal(rememberCatalog(full, KEY, menu), false);
});
