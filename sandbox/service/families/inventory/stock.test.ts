/*
 * Checks stock from end to end: requests go through the real routes, and the results are read from
 * the records behind them. One service with the demo business is opened in memory for the whole
 * suite, and a single sign-in serves all requests. The tests leave their changes behind, so
 * several read the stock they begin with and compare against that. They follow documents, sales,
 * recipes, combos, counts and workbooks, mostly with amounts small enough to work out by hand.
 */
import assert from 'node:assert/strict';
import { after, before, describe, test } from 'node:test';
import { readSheet } from 'read-excel-file/node';
import writeWorkbook from 'write-excel-file/node';
import { quantity } from '../../../../src/shared/quantity';
import type { Item, Option, OrderLine } from '../../../../src/shared/records';
import { errorReply, serviceRoutes } from '../../create-service';
import { demoBusiness, type Row } from '../../demo/demo-business';
import { openService } from '../../open-service';
import { newRoutes, type Routes, type Service } from '../../service';
import { bookStock } from '../../stock-book';

interface Reply {
  status: number;
  // biome-ignore lint/suspicious/noExplicitAny: what each request answers is what the tests are about
  data: any;
}

describe('the stock of an outlet', () => {
  let service: Service;
  let routes: Routes;
  let close: () => void;
  // Spelled like the header, so that it can be passed as { Cookie }.
  let Cookie = '';

  before(async () => {
    const business = demoBusiness();
    ({ service, close } = await openService(':memory:', business));
    routes = newRoutes().route('/', serviceRoutes(service));
    routes.onError(errorReply);
    // Signs in directly through the accounts, which spares the tests a login request.
    Cookie = `kuvo_session=${service.accounts.signIn(service.accounts.find(business.users[0]!.email)!, null)}`;
  });
  after(() => close());

  // Takes method and path in one text, such as "GET /api/orders". A form is passed on as it is, so
  // that its multipart boundary is set for it; other bodies become JSON. An empty reply stays an
  // empty text instead of failing in JSON.parse.
  async function ask(request: string, body?: object): Promise<Reply> {
    const [method, path] = request.split(' ') as [string, string];
    const content = body instanceof FormData ? body : JSON.stringify(body);
    const reply = await routes.request(path, { method, headers: { Cookie }, ...(body && { body: content }) });
    const text = await reply.text();
    return { status: reply.status, data: text && JSON.parse(text).data };
  }
  // Asks the records and not a route, so a test sees what was stored and not how it is presented.
  const left = (type: string, id: number) => service.records.get(type, id)!.stock_quantity;

  test('is found by the barcode on a size', async () => {
    const { records } = service;
    const size = records.list<Row & Option>('options', { store: 1 })[0]!;
    const { item_id } = size;
    // A barcode is a row of its own that points to the size; the test shows that stockItems joins
    // the two.
    records.create('item-barcodes', { barcode: '899100042', item_id, option_id: size.id, store_id: 1, company_id: 1 });
    const { data } = await ask('GET /api/item-stock/items?store_id=1');
    const { options } = data.find(({ id }: Row) => id === item_id);
    assert.equal(options.find(({ id }: Row) => id === size.id).barcode, '899100042');
  });

  test('a category counts the ingredients of the outlet that is asked about', async () => {
    const { data } = await ask('GET /api/resources/ingredient-categories?store_id=1');
    const listed = (await ask('GET /api/resources/ingredients?store_id=1')).data;
    // The count is compared with a list fetched separately for the same outlet, so ingredients of
    // other outlets would show up as a difference.
    for (const { id, ingredient_count } of data)
      assert.equal(ingredient_count, listed.filter((row: Row) => Number(row.category_id) === id).length);
  });

  test('is what came in, less what was sold and lost; what is taken back has never been', async () => {
    // Starts at 0, so each later amount comes from the documents and the sale below.
    const ingredient = { store_id: 1, name: 'Susu', unit_id: 3, cost_per_unit: 18_000, initial_quantity: 0 };
    const { data: milk } = await ask('POST /api/ingredient-workspace/ingredients', {
      ...ingredient,
      low_stock_threshold: 2,
      inventory_warning_enabled: true,
    });
    // Posted at once: a single request writes the document and finishes it.
    const document = (ingredient_reason: string, quantity: number) => ({
      store_id: 1,
      ingredient_reason,
      status: 'posted',
      document_time: service.now(),
      notes: '',
      lines: [{ ingredient_id: milk.id, quantity, unit_cost: 18_000 }],
    });
    const documents = '/api/ingredient-workspace/documents';
    await ask(`POST ${documents}`, document('purchase', 10));
    const [bought] = service.records.list('ingredient-documents', { sort: '-id' });
    // 10 bought at 18000 make 180000.
    assert.deepEqual([left('ingredients', milk.id), bought!['total_amount']], [10, 180_000]);

    const latte = service.records.first('items', { store: 1, where: { name: 'Caffè Latte' } })!;
    // 0.2 for one latte, so the 10 sold below use up 2.
    const ratios = { base: [{ ingredient_id: milk.id, quantity: 0.2 }], groups: [] };
    await ask(`PUT /api/ingredient-workspace/recipes/${latte.id}`, ratios);
    assert.equal(
      (await ask(`GET /api/items/${latte.id}/recipe`)).data[0].quantity,
      0.2,
      'it is the recipe of the item',
    );
    const lines = [{ item_id: latte.id, quantity: 10, variant_ids: [], toppings: [], unit_price_override: 28_000 }];
    const { data: order } = await ask('POST /api/orders', { store_id: 1, channel: 'dine_in', lines });
    // The milk is used when the order is paid: still 10 here, and 10 - 2 = 8 after the payment.
    assert.equal(left('ingredients', milk.id), 10, 'only paid orders count');
    const payment = { method_key: 'cash', amount: order.outstanding };
    const { data: paid } = await ask(`POST /api/orders/${order.id}/payments`, payment);
    assert.equal(left('ingredients', milk.id), 8);

    // Three losses sent at the same time must all count. Plain subtraction of 0.1 leaves stray
    // digits in floating point, so the exact 7.7 also needs rounded quantities.
    await Promise.all([0.1, 0.1, 0.1].map(quantity => ask(`POST ${documents}`, document('loss', quantity))));
    const lost = service.records.list('ingredient-documents', { sort: '-id' }).slice(0, 3);
    assert.equal(left('ingredients', milk.id), 7.7);
    // A finished document is no longer a draft, so editing it is refused.
    assert.equal((await ask(`PATCH ${documents}/${lost[0]!.id}`, document('loss', 5))).status, 409);
    // Taking back three losses of 0.1 leads from 7.7 to 8 again; a second withdrawal of the same
    // document is refused and must not add more.
    for (const { id } of lost) await ask(`POST ${documents}/${id}/withdraw`, {});
    assert.equal((await ask(`POST ${documents}/${lost[0]!.id}/withdraw`, {})).status, 409);
    assert.equal(left('ingredients', milk.id), 8);
    // The refund gives back the 2 that the lattes used.
    await ask(`POST /api/payments/${paid.payments[0].id}/refund`, {});
    assert.equal(left('ingredients', milk.id), 10);
  });

  test('goes below zero only where the outlet sells like that; open bills have taken theirs', async () => {
    const { records } = service;
    const water = records.first<Item & Row>('items', { store: 1, where: { name: 'Air Mineral' } })!;
    // Read and not assumed, so the amounts below are relative to whatever the outlet has.
    const stock = Number(water.stock_quantity);
    const sell = (quantity: number) => {
      const lines = [{ item_id: water.id, quantity, variant_ids: [], toppings: [] }];
      return ask('POST /api/orders', { store_id: 1, channel: 'dine_in', lines });
    };
    const profile = records.get('cashier-profiles', 1)!;
    const allow = (allow_negative_inventory: boolean) =>
      records.change('cashier-profiles', profile, {
        behavior: { ...(profile.behavior as object), allow_negative_inventory },
      });
    // Open orders hold stock as well; without removing them the amounts below would not add up.
    for (const order of records.list('orders', { store: 1, where: { closed_time: null } }))
      records.remove('orders', order);
    allow(false);
    // Raises the line of an open order to one more than the whole stock. The update_time from the
    // reply is sent along as the expected one.
    const more = async ({ data: { id, lines, update_time: expected_update_time } }: Awaited<ReturnType<typeof sell>>) =>
      ask(`PATCH /api/orders/${id}/lines`, { expected_update_time, lines: [{ id: lines[0].id, quantity: stock + 1 }] });
    // One more than there is fails; all but one succeeds and leaves 1; 2 more then fail, although
    // that order is still unpaid.
    const statuses = [await sell(stock + 1), await sell(stock - 1), await sell(2)];
    // The open order cannot grow beyond the stock either, but the last one can still be sold.
    statuses.push(await more(statuses[1]!), await sell(1));
    // Nothing is left now, so the next sale goes through only because of this setting.
    allow(true);
    statuses.push(await sell(2));
    assert.deepEqual(
      statuses.map(({ status }) => status),
      [409, 201, 409, 409, 201, 201],
    );
  });

  test('a combo uses up what was chosen in it, and costs what its recipe says', async () => {
    const { records } = service;
    const coffee = records.first<Item & Row>('items', { store: 1, where: { name: 'Kopi Tubruk Gayo' } })!;
    const [normal, large] = records.list<Option & Row>('options', { where: { item_id: coffee.id }, sort: 'id' });
    const water = records.first<Item & Row>('items', { store: 1, where: { name: 'Air Mineral' } })!;
    // The large size gets a stock and a typed cost of its own, so it can be told apart from its
    // item.
    records.change('options', large!, { stock_tracking_enabled: true, stock_quantity: 100, cost_price: 11_000 });
    const bottles = left('items', water.id) as number;
    const beans = records.first('ingredients', { store: 1 })!;
    const perGram = Number(beans.cost_per_unit);
    // One coffee and two waters in each combo. The ids 901 and 902 are what combo_selections
    // refers to.
    const combo = records.create('combos', {
      name: 'Pagi',
      sell_price: 40_000,
      store_id: 1,
      company_id: coffee.company_id,
      items: [coffee, water].map(({ id }, index) => ({ id: 901 + index, item_id: id, quantity: 1 + index })),
    });
    const choice = { quantity: 1, variant_ids: [], toppings: [], notes: '' };
    // Chooses the large size for the coffee in the combo, the same one that is also sold singly.
    const combo_selections = [{ ...choice, combo_item_id: 901, option_id: large!.id }];
    const line = { quantity: 1, variant_ids: [], toppings: [] };
    // Sells and pays for one large coffee and two combos. Returns the unit cost of the single
    // coffee and that of the coffee in a combo, with the two waters subtracted, so both should be
    // equal.
    const sell = async () => {
      const lines = [
        { ...line, item_id: coffee.id, option_id: large!.id },
        { ...line, combo_id: combo.id, quantity: 2, combo_selections },
      ];
      const { data: order } = await ask('POST /api/orders', { store_id: 1, channel: 'dine_in', lines });
      const payment = { method_key: 'cash', amount: order.outstanding };
      const paid = await ask(`POST /api/orders/${order.id}/payments`, payment);
      const waterCost = Number(water.cogs_per_unit) * 2;
      const [single, set] = paid.data.lines.map(({ unit_cogs }: OrderLine) => unit_cogs);
      return [single, set - waterCost];
    };
    const recipe = `PUT /api/ingredient-workspace/recipes/${coffee.id}`;
    // An empty recipe clears what the demo business may have, so the typed cost applies.
    await ask(recipe, { base: [], groups: [] });
    assert.deepEqual(await sell(), [11_000, 11_000], 'what was typed, without a recipe');
    // 1 single and 2 in combos take 3 of the large size, 100 - 3 = 97; two combos with 2 waters
    // each take 4 bottles.
    assert.deepEqual([left('options', large!.id), left('items', water.id)], [97, bottles - 4]);

    const before = left('ingredients', beans.id) as number;
    const of = (choice_id: number, quantity: number) => ({
      choice_kind: 'option',
      choice_id,
      ingredients: [{ ingredient_id: beans.id, quantity }],
    });
    const base = [{ ingredient_id: beans.id, quantity: 1 }];
    // The size's own amount of 3 replaces the base of 1 and is not added to it: the cost is 3
    // times that of one unit.
    await ask(recipe, { base, groups: [of(normal!.id, 2), of(large!.id, 3)] });
    assert.deepEqual(await sell(), [3 * perGram, 3 * perGram]);
    // Three large coffees with 3 each use 9.
    assert.equal(left('ingredients', beans.id), quantity(before - 3 * 3));
    // Without an amount for the large size the base of 1 applies, and not the 11000 typed on the
    // size.
    await ask(recipe, { base, groups: [of(normal!.id, 2)] });
    assert.deepEqual(await sell(), [perGram, perGram], "the item's recipe goes before the typed cost of a size");
  });

  test('a finished count says what it has changed', async () => {
    const { records } = service;
    const water = records.first<Item & Row>('items', { store: 1, where: { name: 'Air Mineral' } })!;
    const counted_quantity = (left('items', water.id) as number) - 100;
    // The quantity is sent as 0 on purpose: finishing has to replace it with the difference found.
    const line = { item_id: water.id, quantity: 0, counted_quantity, unit_cost: 3500 };
    const count = { store_id: 1, movement_type: 'opname', stock_reason: 'count', document_time: 1, lines: [line] };
    const documents = '/api/item-stock/documents';
    await ask(`POST ${documents}`, { ...count, status: 'draft' });
    const { id } = records.list('item-documents', { sort: '-id' })[0]!;
    // The draft alone must not move any stock.
    assert.equal(left('items', water.id), counted_quantity + 100);
    await ask(`PATCH ${documents}/${id}`, { ...count, status: 'posted' });
    const { data } = await ask(`GET ${documents}/${id}`);
    // 100 fewer than booked, at 3500 each, make -350000.
    assert.deepEqual(
      [left('items', water.id), data.total_quantity, data.total_amount],
      [counted_quantity, -100, -350_000],
    );
    // The line keeps both: what was counted, and what that changed.
    assert.deepEqual([data.lines[0].quantity, data.lines[0].counted_quantity], [-100, counted_quantity]);
  });

  test('a workbook changes all that it names or nothing, and once', async () => {
    const url = (path: string) => `/api/item-stock/${path}?store_id=1`;
    const template = await routes.request(url('template.xlsx'), { headers: { Cookie } });
    // Starts from the template itself, so the file sent back has the titles and keys the preview
    // expects.
    const [heads, ...rows] = await readSheet(Buffer.from(await template.arrayBuffer()));
    const [tracked, stock] = ['Open Inventory', 'Initial Inventory'].map(title => heads!.indexOf(title));
    // More rows than the preview shows, each with a stock of its own: the first gets 1000, the
    // last 1149.
    const numbered = rows.slice(0, 150).map((row, index) => row.with(tracked!, 1).with(stock!, index + 1000));
    // Cells of text say what they say in a form.
    const edited = numbered.with(149, numbered[149]!.with(stock!, '1.149').with(heads!.indexOf('Cost'), '25.000'));
    // Writes the rows to a real workbook and uploads it, so reading the file is tested too.
    const check = async (sheet: typeof rows) => {
      const file = await writeWorkbook(
        [heads!, ...sheet].map(row => row.map(value => value as string | number | null)),
      ).toBuffer();
      const form = new FormData();
      form.set('file', new File([new Uint8Array(file)], 'stock.xlsx'));
      return (await ask(`POST ${url('batch/preview')}`, form)).data;
    };
    // A single unreadable stock is enough to get no token. Index 7 is row 9 of the sheet, after
    // the heading row and counting from 1.
    const wrong = await check(edited.with(7, edited[7]!.with(stock!, 'many')));
    assert.deepEqual(
      [wrong.errors, wrong.token],
      [[{ row: 9, message: 'Initial Inventory is not valid.' }], undefined],
    );

    // A row left empty and a "ya" are how people write.
    const checked = await check([edited[0]!.with(tracked!, 'ya'), heads!.map(() => null), ...edited.slice(1)]);
    // The empty row is not scanned, the 150 others all differ, and the reply shows the first 100
    // of them.
    assert.deepEqual([checked.scanned, checked.changed, checked.changes.length], [150, 150, 100]);
    const [type, id] = String(edited[149]![0]).split('-') as [string, string];
    const [sold, soldId] = String(edited[0]![0]).split('-') as [string, string];
    // Sells 2 between check and commit, so the first row must end at 1000 - 2 = 998.
    bookStock(service, 'order 1', [{ type: sold as 'items', id: Number(soldId), quantity: -2 }]);
    const apply = () => ask(`POST ${url('batch/commit')}`, { token: checked.token });
    assert.equal((await apply()).status, 200);
    assert.equal(left(sold, Number(soldId)), 998, 'what was sold after the check is gone');
    // The texts "1.149" and "25.000" are read with the dot as a thousands separator.
    assert.deepEqual([left(type, Number(id)), service.records.get(type, Number(id))!.cost_price], [1149, 25_000]);
    // Puts in an amount the file does not have; if the second commit wrote again, the 3 would not
    // survive.
    service.records.change(type, service.records.get(type, Number(id))!, { stock_quantity: 3 });
    assert.equal((await apply()).status, 200);
    assert.equal(left(type, Number(id)), 3, 'what was heard of twice is done once');
  });
});
