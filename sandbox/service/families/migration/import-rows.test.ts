/*
 * Feeds small worksheets to writeRows and checks both what it reports and what the records then
 * hold. Every test opens a business of its own in memory, so none sees the records of another.
 * Sheets are either built by hand, with the heads taken from importSheets, or fetched as a
 * workbook from the export route and read back. Writes go straight to writeRows, which keeps what
 * it wrote even when it reports errors, and several tests build on records left by an earlier
 * upload.
 */
import assert from 'node:assert/strict';
import { type TestContext, test } from 'node:test';
import readWorkbook from 'read-excel-file/node';
import type { Item } from '../../../../src/shared/records';
import type { UserRow } from '../../accounts';
import { serviceRoutes } from '../../create-service';
import { demoBusiness, type Row } from '../../demo/demo-business';
import { openService } from '../../open-service';
import { newRoutes } from '../../service';
import { writeRows } from './import-rows';
import { importSheets } from './import-sheets';
import { readSoldPer, soldPer } from './sold-per';

/**
 * Taken from the parameter of writeRows, so the two can't drift apart.
 */
type Account = Parameters<typeof writeRows>[1]['account'];

/** A business of the test's own, with its owner signed in. */
async function openBusiness(t: TestContext) {
  const { service, close } = await openService(':memory:', demoBusiness());
  // Registered before anything else can throw, so the service is closed after a failed test too.
  t.after(close);
  const { records, accounts } = service;
  const user = records.get<UserRow>('users', 1)!;
  const routes = newRoutes().route('/', serviceRoutes(service));
  // Only the requests to the routes need this cookie. writeRows is handed the account itself.
  const headers = { Cookie: `kuvo_session=${accounts.signIn(user, null)}` };
  return { service, records, account: { user } as Account, routes, headers };
}

test('prices in a workbook are read as in a form, also those that were typed as texts', async t => {
  const { service, records, account } = await openBusiness(t);
  // Writes one topping and gives the complaint, or else the price that was stored. The name stays
  // the same, so later calls find the topping of the first one and change it.
  const price = (cell: unknown) => {
    const cells = [
      ['Name', 'Category', 'Description', 'Price'],
      ['Boba besar', null, null, cell],
    ];
    const { errors } = writeRows(service, { account, store: 1 }, [{ sheet: importSheets['toppings']!, cells }]);
    // The complaint has to come first: a refused row changes nothing, and the topping would still
    // show the price of the call before.
    return errors[0]?.message ?? records.first('toppings', { where: { name: 'Boba besar' } })!.price;
  };
  // Texts go through readNumber, as in a form. A cell that is a number already skips it, so -1 is
  // stopped by the lower bound of an amount instead.
  const cells = [25_000, '25.000', 'Rp 7.500', '2.5000', -1];
  assert.deepEqual(cells.map(price), [
    ...[25_000, 25_000, 7500],
    ...['"2.5000" is not a valid amount.', '"-1" is not a valid amount.'],
  ]);
});

test('an ingredient is measured in "kg" as well as in "Kilogram", and a combo holds 2,5 of what is weighed', async t => {
  const { service, records, account } = await openBusiness(t);
  const write = (sheet: string, fields: Record<string, unknown>) => {
    const { columns } = importSheets[sheet]!;
    // Object.values and Object.keys run in the same order, which puts each cell under its own
    // head. A field that isn't given is undefined and reads as an empty cell.
    const cells = [Object.values(columns).map(({ title }) => title), Object.keys(columns).map(field => fields[field])];
    assert.deepEqual(writeRows(service, { account, store: 1 }, [{ sheet: importSheets[sheet]!, cells }]).errors, []);
    return records.first(sheet, { where: { name: String(fields['name']) } })!;
  };
  // The name "Kilo" doesn't match "KLG", so only the lookup by symbol, which ignores case, can
  // find this unit. It has no store and therefore counts for every outlet of its company.
  const kilo = records.create('units', { name: 'Kilo', symbol: 'klg', company_id: 1, store_id: null });
  assert.equal(write('ingredients', { name: 'Tepung beras', unit_id: 'KLG' })['unit_id'], kilo.id);
  const [item] = records.list('items', { store: 1 });
  // The part is split into a quantity and a name at the "x", and the comma becomes a point: "2,5"
  // is stored as 2.5.
  const combo = write('combos', { name: 'Hampers', sell_price: 150_000, items: `2,5 x ${item!['name']}` });
  assert.deepEqual(
    (combo['items'] as Row[]).map(part => [part['item_id'], part['quantity']]),
    [[item!.id, 2.5]],
  );
});

test('the items that were downloaded can be read again, and change nothing', async t => {
  const { service, records, account, routes, headers } = await openBusiness(t);
  const file = await routes.request('/api/resources/items/export?store_id=1', { headers });
  const [sheet] = await readWorkbook(Buffer.from(await file.arrayBuffer()));
  assert.equal(sheet!.sheet, importSheets['items']!.name);
  // The rest pattern makes new objects, so these keep the old values whatever the import does to
  // the records.
  const before = records.list('items', { store: 1 }).map(({ update_time: _time, ...item }) => item);
  const { errors, summary } = writeRows(service, { account, store: 1 }, [
    { sheet: importSheets['items']!, cells: sheet!.data },
  ]);
  // Nothing created means that every row found its own record. Rows that repeat what is there
  // still count as updated, so that count isn't checked.
  assert.deepEqual([errors, summary['Menu items']!.created], [[], 0]);
  const prices = (rows: object[]) =>
    rows.map(row => [(row as Row).name, (row as Row).sell_price, (row as Row).category_id]);
  assert.deepEqual(prices(records.list('items', { store: 1 })), prices(before));
});

test('a row with a code is the item of that code, and changes none that is only called the same', async t => {
  const { service, records, account } = await openBusiness(t);
  const heads = Object.values(importSheets['items']!.columns).map(({ title }) => title);
  const rows = (...lines: [name: string, code: string, price: number, sold?: string][]) => {
    const cells = lines.map(([name, code, price, sold = '']) => {
      const cell = { Name: name, 'Code / SKU': code, 'General price': price, 'For sale': sold };
      return heads.map(title => cell[title as 'Name'] ?? null);
    });
    return writeRows(service, { account, store: 1 }, [{ sheet: importSheets['items']!, cells: [heads, ...cells] }]);
  };
  const known = records.first('items', { store: 1, where: { name: 'Espresso' } })!;
  const priceOf = () => records.get('items', known.id)!.sell_price;
  // Neither code is known, and the Espresso that is there has a code of its own, so its name
  // doesn't count as a match. Both rows become new items.
  const { summary } = rows(['Espresso', 'BOTOL-1', 95_000, 'Y'], ['Espresso', 'BOTOL-2', 99_000]);
  assert.deepEqual([priceOf(), summary['Menu items']!.created], [known.sell_price, 2]);
  // Here the code is known and the name is not: the code decides, and the existing item gets the
  // new price.
  rows(['Espresso double', String(known.sku), 21_000]);
  assert.equal(priceOf(), 21_000);
  // The first row fails on a flag that is neither yes nor no, the second on an amount above
  // 999,999,999.
  const { errors } = rows(['Teh', 'T-1', 1, 'maybe'], ['Kopi', 'K-1', 99_999_999_999_999]);
  assert.deepEqual(
    errors.map(({ column }) => column),
    ['For sale', 'General price'],
  );
  assert.ok(records.first('items', { store: 1, where: { sku: 'BOTOL-1' } })!.is_for_sale);
  // The second row has no code, so it is known by its name and leads to the item that row 2 has
  // just made. Writing it would overwrite 500 with 900. Rows count from the heads, which are row
  // 1.
  const twice = rows(['Baut', 'B-1', 500], ['Baut', '', 900]);
  assert.deepEqual([twice.errors[0]?.message, twice.errors[0]?.row], ['"Baut" stands in row 2 already.', 3]);
});

test('prices of sizes are raised in their own rows, and an item with sizes takes no price beside them', async t => {
  const { service, records, account, routes, headers } = await openBusiness(t);
  const download = async () => {
    const file = await routes.request('/api/resources/items/export?store_id=1', { headers });
    return (await readWorkbook(Buffer.from(await file.arrayBuffer())))[0]!.data as unknown[][];
  };
  const upload = (cells: unknown[][]) =>
    writeRows(service, { account, store: 1 }, [{ sheet: importSheets['items']!, cells }]);
  const [heads = [], ...rows] = await download();
  const at = (title: string) => heads.indexOf(title);
  const price = at('General price');
  // Empty prices stay empty. An item with sizes must have none in its own row, or the upload would
  // be refused.
  const raised = rows.map(row => row.map((cell, place) => (place === price && cell ? Number(cell) * 2 : cell)));

  // What a register charges: the price of each size, and of what has none.
  const charged = () => {
    const sizes = [...records.list('options'), ...records.list('variants')].filter(
      ({ general_price }) => general_price,
    );
    // Items that have priced sizes are left out by their own price, since the sizes decide what is
    // paid.
    const own = new Set(sizes.map(({ item_id }) => item_id));
    const items = records.list('items', { store: 1 }).filter(({ id }) => !own.has(id));
    const here = sizes.filter(({ item_id }) => records.get('items', Number(item_id))!.store_id === 1);
    return [...here.map(size => Number(size.general_price)), ...items.map(item => Number(item.sell_price))];
  };
  const before = charged();
  assert.deepEqual(upload([heads, ...raised]).errors, []);
  assert.deepEqual(
    charged(),
    before.map(amount => amount * 2),
  );

  const sized = rows.find(row => row[at('Size')])!;
  const [name, code] = [sized[at('Name')], sized[at('Code / SKU')]];
  const line = (cells: Record<string, unknown>) => heads.map(title => cells[String(title)] ?? null);
  // This sheet has no row with a size, so the complaint can only come from the sizes already
  // stored for the item.
  const { errors } = upload([heads, line({ Name: name, 'Code / SKU': code, 'General price': 9000 })]);
  assert.match(errors[0]!.message, new RegExp(`"${name}" is sold in sizes`));

  const [size, old] = [at('Size'), { Name: 'Kerupuk', 'General price': 2000 }];
  const earlier = (row: readonly unknown[]) => row.filter((_cell, place) => place !== size);
  // Both the head and its cell are dropped, so the other cells still line up.
  assert.deepEqual(upload([earlier(heads), earlier(line(old))]).errors, [], 'workbooks from before sizes');

  const tea = { Name: 'Teh poci', 'Code / SKU': 'POCI' };
  // The item's row may lack a price because the sheet is searched for sizes before any row is
  // written. It must stand above its size, which needs an item to belong to. The two created are
  // the item and the size.
  const made = upload([heads, line(tea), line({ ...tea, Size: 'Besar', 'General price': 12_000 })]);
  assert.deepEqual([made.errors, made.summary['Menu items']!.created], [[], 2]);
  const item = records.first('items', { where: { sku: 'POCI' } })!;
  assert.equal(records.first('options', { where: { item_id: item.id } })!.general_price, 12_000);
});

test('a downloaded menu opens the next outlet, whose registers can sell it without a network', async t => {
  const { service, records, account, routes, headers } = await openBusiness(t);
  const { id: store } = records.create('stores', { company_id: account.user.company_id, name: 'Makassar' });
  // References are looked up by name in the outlet that is written to, and none of the three
  // sheets below brings these categories.
  for (const { name } of records.list('topping-categories', { store: 1 }))
    records.create('topping-categories', { company_id: account.user.company_id, store_id: store, name });
  const read = async (importer: 'categories' | 'toppings' | 'items') => {
    const file = await routes.request(`/api/resources/${importer}/export?store_id=1`, { headers });
    const [found] = await readWorkbook(Buffer.from(await file.arrayBuffer()));
    const sheet = importSheets[importer]!;
    assert.equal(found!.sheet, sheet.name);
    return writeRows(service, { account, store }, [{ sheet, cells: found!.data }]).errors;
  };
  const [first, second] = records.list('items', { store: 1 });
  // One item sold by weight and one by time, to see that the measure survives the download and the
  // upload.
  records.change('items', first!, { is_weighing_item: true, selling_unit: 'g', quantity_multiplier: 100 });
  records.change('items', second!, { is_time_item: true, time_unit_minutes: 30 });
  const early = await read('items');
  // The check below would also pass on an empty list, so there must be errors at all.
  assert.ok(early.length);
  assert.ok(early.every(({ column }) => column === 'Category'));
  // Categories go first, because items name them and are refused while they don't exist.
  for (const importer of ['categories', 'toppings', 'items'] as const) {
    assert.deepEqual(await read(importer), []);
    const names = (outlet: number) => records.list(importer, { store: outlet }).map(({ name }) => name);
    assert.deepEqual(names(store).sort(), names(1).sort());
  }
  assert.ok(records.list('items', { store }).every(({ tax_mode }) => tax_mode));
  const soldBy = ({ name }: Row) =>
    soldPer(records.first<Row & Item>('items', { where: { name: String(name), store_id: store } })!);
  assert.deepEqual([soldBy(first!), soldBy(second!)], ['100 g', '30 min']);
  // A unit without a number means one of it, and the point in "1.000 g" separates thousands. What
  // can't be read gives null.
  assert.deepEqual(
    ['KG', '1.000 g', '0,5 l', '3 pcs', 'x'].map(readSoldPer).map(read => read && soldPer(read)),
    [...['1 kg', '1000 g', '0,5 l', null, null]],
  );
});

test('what a scanner finds is one thing: an item or one of its sizes, never two, and nothing that was deleted', async t => {
  const { service, records, account, routes, headers } = await openBusiness(t);
  const heads = Object.values(importSheets['items']!.columns).map(({ title }) => title);
  const upload = (...lines: [code: string, barcode: string, price: number | null, size?: string][]) => {
    const cells = lines.map(([code, barcode, price, size = null]) => {
      const cell = { Name: code, 'Code / SKU': code, Barcode: barcode, 'General price': price, Size: size };
      return heads.map(title => cell[title as 'Size'] ?? null);
    });
    const sheets = [{ sheet: importSheets['items']!, cells: [heads, ...cells] }];
    return writeRows(service, { account, store: 1 }, sheets).errors.map(({ row, message }) => `${row} ${message}`);
  };
  const found = (barcode: string) =>
    records.list('item-barcodes', { where: { barcode } }).map(({ item_id, option_id }) => {
      return [records.get('items', Number(item_id))!.name, records.get('options', Number(option_id ?? 0))?.name];
    });

  const pills = upload(['Pills', '1', null], ['Pills', '11', 9000, 'Box'], ['Pills', '12', 900, 'Strip']);
  assert.deepEqual(pills, []);
  assert.deepEqual([found('1'), found('12')], [[['Pills', undefined]], [['Pills', 'Strip']]]);
  assert.deepEqual(upload(['Soap', '2', 500], ['Mask', '3', 700]), []);
  // While Soap is written, Mask still holds barcode 3. Barcodes are compared only after the last
  // row, when both have changed, so an exchange passes.
  assert.deepEqual(upload(['Soap', '3', 500], ['Mask', '2', 700]), [], 'exchanged');
  assert.deepEqual(found('3'), [['Soap', undefined]]);
  // The complaint names the other holder, Pills, whose size Strip has this barcode. Comb is
  // written all the same, as nothing here takes the import back.
  assert.deepEqual(upload(['Comb', '12', 800]), ['2 "Pills" has this barcode already.']);

  const soap = records.first('items', { where: { name: 'Soap' } })!;
  const soapAddress = `/api/resources/items/${soap.id}`;
  const typed = { method: 'PATCH', headers, body: JSON.stringify({ barcode: '12' }) };
  assert.equal((await routes.request(soapAddress, typed)).status, 409);
  // The refused change left Soap with the barcode it had.
  assert.deepEqual(found('3'), [['Soap', undefined]]);
  await routes.request(soapAddress, { method: 'DELETE', headers });
  const strip = records.first('options', { where: { name: 'Strip' } })!;
  await routes.request(`/api/resources/options/${strip.id}`, { method: 'DELETE', headers });
  // With Soap deleted nothing answers to 3, and with Strip deleted 12 leads to Comb alone.
  assert.deepEqual([found('3'), found('12')], [[], [['Comb', undefined]]]);
});
