import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { UserRow } from '../../accounts';
import { demoBusiness } from '../../demo/demo-business';
import { openService } from '../../open-service';
import { writeRows } from './import-rows';
import { importSheets } from './import-sheets';

test('prices in a workbook are read as in a form, also those that were typed as texts', async () => {
  const { service, close } = await openService(':memory:', demoBusiness());
  try {
    const account = { user: service.records.get<UserRow>('users', 1)! } as Parameters<typeof writeRows>[1]['account'];
    const price = (cell: unknown) => {
      const cells = [
        ['Name', 'Category', 'Description', 'Price'],
        ['Boba besar', null, null, cell],
      ];
      const { errors } = writeRows(service, { account, store: 1 }, [{ sheet: importSheets['toppings']!, cells }]);
      return errors[0]?.message ?? service.records.first('toppings', { where: { name: 'Boba besar' } })!.price;
    };
    const cells = [25_000, '25.000', 'Rp 7.500', '2.5000', -1];
    assert.deepEqual(cells.map(price), [
      ...[25_000, 25_000, 7500],
      ...['"2.5000" is not a valid amount.', '"-1" is not a valid amount.'],
    ]);
  } finally {
    close();
  }
});
