/*
 * Checks that the blacklist takes a contact once: a phone number that the demo business has
 * already is refused, a new email is accepted, and the same email with a capital is refused.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { useDemoService } from '../../tools/testing/demo-service';

const demo = useDemoService();

test('a contact is blocked once, however it is written', async () => {
  const block = async (data: object) => {
    const body = { store_id: 1, name: 'x', active: true, data };
    return (await demo.ask('POST /api/features/blacklist', body)).status;
  };
  const known = await block({ phone: '081234567890' });
  const mail = await block({ email: 'ani@contoh.example' });
  assert.deepEqual([known, mail, await block({ email: 'Ani@contoh.example' })], [409, 201, 409]);
});
