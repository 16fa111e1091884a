/*
 * Checks in the back office that a record made in a form is there once after its reply was lost,
 * and that changes by two people to the same record both stay. Lists of entries describe the
 * forms, and loops turn each entry into a test. The second person is played by direct calls to the
 * service. Their change is stored after the form was opened and before it is submitted, so the
 * form always rests on older data. The office page and the service are shared by all tests, so
 * changes made by one remain for those after it.
 */
import assert from 'node:assert/strict';
import { before, describe, test } from 'node:test';
import type { Locator, Page } from 'playwright-core';
import { goTo, openOffice, tellMore } from './office';
import { useProgram } from './program';
import { askService } from './register';

/**
 * A record as the service sends it. Only the id has a known type; other fields have to be cast or
 * compared as they are.
 */
interface Row {
  id: number;
  [field: string]: unknown;
}

/**
 * One kind of record and how to reach its form. In each entry mine and theirs name different
 * fields, so a form that sent back everything it had loaded would undo the other person's change.
 */
interface Form {
  page: string;
  /** Its kind of record. */
  url: string;
  /** Where it is made, when that is elsewhere. */
  made?: string;
  /** The button for a new one, and that of the record with this id. */
  add: string;
  edit: string;
  id: number;
  /** What a new one needs. */
  fields: Record<string, string>;
  /** What I change of a record, and what somebody else has changed of it meanwhile. */
  mine: Record<string, string>;
  /**
   * Sent straight to the service, so these are its own values, whereas mine is text to be typed
   * into fields.
   */
  theirs: Record<string, unknown>;
}

/**
 * Amounts in fields are typed with a dot for thousands: 18.000 is eighteen thousand, where theirs
 * has a plain 26_000. The id has to be the one that the edit selector names, since the test
 * changes the record by id and opens it by selector.
 */
const FORMS: Form[] = [
  {
    page: 'operations',
    url: '/api/resources/tables',
    id: 1,
    add: '[data-open-table=""]',
    edit: '[data-open-table="1"]',
    fields: { name: 'Sofa 9' },
    mine: { name: 'A1 Sofa' },
    theirs: { capacity: 7 },
  },
  {
    page: 'classic/sales-types',
    url: '/api/sales-types',
    id: 1,
    add: '[data-add-sales-type]',
    edit: '[data-edit-type="1"]',
    fields: { name: 'Drive-in' },
    mine: { name: 'Makan di sini' },
    theirs: { rounding_enabled: true },
  },
  {
    page: 'classic/roles',
    url: '/api/resources/roles',
    id: 4,
    add: '[data-new-role]',
    edit: '[data-edit-role="4"]',
    fields: { name: 'Barista magang' },
    mine: { description: 'Kasir pagi' },
    theirs: { name: 'Kasir utama' },
  },
  {
    page: 'classic/operation-reasons',
    url: '/api/features/operation_reasons',
    id: 1,
    add: '[data-add-operation-reason="complimentary"]',
    edit: '[data-edit-operation-reason][data-id="1"]',
    fields: { name: 'Ulang tahun ke-17' },
    mine: { description: 'Catat namanya' },
    theirs: { name: 'Tamu lama' },
  },
  {
    page: 'classic/tracking-suppliers',
    url: '/api/resources/suppliers',
    id: 1,
    add: '[data-new-resource="suppliers"]',
    edit: '[data-edit-resource="suppliers"][data-id="1"]',
    fields: { name: 'Toko Es Batu' },
    mine: { code: 'SUP-X' },
    theirs: { phone: '+62 21 555 0199' },
  },
  {
    page: 'classic/ingredient-library',
    url: '/api/resources/ingredients',
    id: 1,
    made: '/api/ingredient-workspace/ingredients',
    add: '[data-add]',
    edit: 'tr[data-row="1"]',
    fields: { name: 'Kayu manis', unit_id: '1', cost_per_unit: '900', initial_quantity: '0' },
    mine: { sku: 'ING-X' },
    theirs: { cost_per_unit: 240 },
  },
  {
    page: 'classic/vouchers',
    url: '/api/resources/vouchers',
    id: 1,
    add: '[data-add-voucher]',
    edit: '[data-edit-voucher="1"]',
    ...{
      fields: { name: 'Hadiah pembuka', value: '15.000' },
      mine: { name: 'Hadiah besar' },
      theirs: { value: 75_000 },
    },
  },
  {
    page: 'catalog',
    url: '/api/resources/items',
    id: 1,
    add: '[data-new-resource="items"]',
    edit: '[data-edit-resource="items"][data-id="1"]',
    ...{
      fields: { name: 'Kopi Tubruk Uji', sell_price: '18.000' },
      mine: { sku: 'KOPI-X' },
      theirs: { sell_price: 26_000 },
    },
  },
];

/** The service refuses a change of these that rests on an older version. */
const VERSIONED: Pick<Form, 'page' | 'url' | 'add' | 'fields'>[] = [
  { page: 'classic/member-cards', url: '/api/member-cards', add: '[data-card-add]', fields: { name: 'Kartu Uji' } },
  {
    page: 'classic/topup-plans',
    url: '/api/member-topup-plans',
    add: '[data-plan-add]',
    fields: { pay: '123.000', cards: '1' },
  },
];

/**
 * A record whose parts two people change, such as the lines of a recipe. As every kind is stored
 * differently, an entry brings its own functions for both changes and for reading the outcome.
 */
interface List {
  what: string;
  page: string;
  /** What opens the form, one press after the other. */
  open: string[];
  /**
   * Called while the form is open, before mine gets that form to work in.
   */
  theirs: () => Promise<unknown>;
  mine: (form: Locator) => Promise<unknown>;
  /** What is stored in the end, and what it has to be. */
  stored: () => Promise<unknown>;
  /**
   * Compared as a whole with what stored gives, so it holds both changes and, for lists, their
   * order.
   */
  expected: unknown;
}

describe('a record that is made or changed in a form', () => {
  const program = useProgram();
  let office: Page;
  before(async () => {
    office = await openOffice(program, 'ratna');
    await tellMore(office);
  });

  // Looked up again at each use, so it also finds a form that replaced the one before.
  const form = () => office.locator('#modal-root form').first();
  const submit = () => office.locator('#modal-root [type="submit"]').first().click();
  const rows = (url: string) => askService<Row[]>(program, 'GET', `${url}?store_id=1`);

  async function open(page: string, button: string): Promise<void> {
    await goTo(office, page);
    // Looked for only in the main content, so that a match elsewhere on the page is not pressed.
    await office.locator(`#main-content ${button}`).first().click();
    await form().waitFor();
  }

  async function type(fields: Record<string, string>): Promise<void> {
    // The control decides how it is filled: a list takes the value of an option, a checkbox is
    // ticked whatever the value says, and anything else is typed into.
    for (const [name, value] of Object.entries(fields)) {
      const field = form().locator(`[name="${name}"]`).first();
      if (await field.evaluate(control => control.matches('select'))) await field.selectOption(value);
      else if (await field.evaluate(control => control.matches('[type="checkbox"]'))) await field.check();
      else await field.fill(value);
    }
  }

  /** The reply gets lost, and whether it was made can't be read either: the second press finds out. */
  async function makeWithoutReply({
    page,
    url,
    made = url,
    add,
    fields,
  }: Omit<Form, 'edit' | 'id' | 'mine' | 'theirs'>) {
    // Counted before the faults are set, as reading the same address would be cut afterwards.
    const before = await rows(url);
    await open(page, add);
    await type(fields);
    // Cut after the service has done its work, so the record exists and only the reply is missing.
    program.sandbox.addFault({ match: `^POST ${made}`, cut: 'after' });
    // Cut before it arrives, so the page can't look whether the record is there and has to say
    // that it failed.
    program.sandbox.addFault({ match: `^GET ${url}`, cut: 'before' });
    await submit();
    await office.locator('#modal-root .form-failure:visible').waitFor();
    // From here the second press can reach the service and find out what became of the first.
    program.sandbox.clearFaults();
    await submit();
    await form().waitFor({ state: 'detached' });
    // One more than before: none would mean that it got lost, two that the second press made it
    // again.
    assert.equal((await rows(url)).length, before.length + 1);
  }

  for (const kind of FORMS)
    test(`of ${kind.url} is there once after a lost reply, and keeps what two people change`, async () => {
      await makeWithoutReply(kind);
      const { page, url, edit, id, mine, theirs } = kind;
      await open(page, edit);
      // The form is already open with the old values, so submitting it puts an outdated copy
      // against this change.
      await askService(program, 'PATCH', `${url}/${id}`, theirs);
      await type(mine);
      await submit();
      await form().waitFor({ state: 'detached' });
      const stored = (await rows(url)).find(row => row.id === id)!;
      // Some fields lie under data and some on the record itself. Both are laid together, and the
      // record's own field wins if a name is in both.
      const found = { ...(stored['data'] as object), ...stored } as Row;
      const expected = { ...theirs, ...mine };
      // Only the fields that somebody changed are compared; the rest of the record may be
      // anything.
      assert.deepEqual(Object.fromEntries(Object.keys(expected).map(name => [name, found[name]])), expected);
    });

  for (const kind of VERSIONED)
    test(`of ${kind.url} is there once after a lost reply`, async () => {
      await makeWithoutReply(kind);
    });

  // A path with a digit in it names a record and is used as it is; a list gets the store added. So
  // /api/sales-types becomes /api/sales-types?store_id=1, while /api/sales-types/5 stays.
  const ask = (method: 'GET' | 'PUT' | 'PATCH', path: string, fields?: object) =>
    askService<Row[]>(program, method, /\d/.test(path) ? path : `${path}?store_id=1`, fields);
  const valuesOf = async (path: string, name: string) => (await ask('GET', path)).map(row => row[name]);
  const one = async (path: string, id: number) => (await ask('GET', path)).find(row => row.id === id)!;
  // Turns pairs into recipe lines: recipe([5, 2]) gives one line with ingredient 5 and quantity 2.
  const recipe = (...lines: [ingredient_id: number, quantity: number][]) =>
    lines.map(([ingredient_id, quantity]) => ({ ingredient_id, quantity }));
  const RECIPE = '/api/ingredient-workspace/recipes/1';
  interface Menu {
    items: { id: number; general_price: number | null }[];
  }
  const menu = async () => (await one('/api/sales-types', 5))['multi_menu'] as Menu;

  const LISTS: List[] = [
    {
      what: "an item's sizes",
      page: 'catalog',
      open: ['[data-edit-resource="items"][data-id="1"]'],
      theirs: async () => {
        // They change the second size of item 1, while the form changes the first.
        const [, second] = (await ask('GET', '/api/resources/options')).filter(({ item_id }) => item_id === 1);
        await ask('PATCH', `/api/resources/options/${second!.id}`, { general_price: 31_000 });
      },
      mine: form => form.locator('.catalog-option-general').first().fill('19.500'),
      stored: async () => {
        const sizes = (await ask('GET', '/api/resources/options')).filter(({ item_id }) => item_id === 1);
        return sizes.slice(0, 2).map(({ general_price }) => general_price);
      },
      expected: [19_500, 31_000],
    },
    {
      what: "a combo's fees",
      page: 'catalog',
      open: ['[data-open-tab="combos"]', '[data-edit-resource="combos"][data-id="1"]'],
      // Only the fees change here and only the price in the form, so saving the form must not put
      // back the fees it had loaded.
      theirs: () => ask('PUT', '/api/combos/1/fees', { fee_ids: [1] }),
      mine: form => form.locator('[name="sell_price"]').fill('47.000'),
      stored: async () => [
        await valuesOf('/api/combos/1/fees', 'id'),
        (await one('/api/resources/combos', 1))['sell_price'],
      ],
      expected: [[1], 47_000],
    },
    {
      what: "a menu's prices",
      page: 'classic/multi-menus',
      open: ['[data-menu="5"]'],
      theirs: async () => {
        const stored = await menu();
        // The whole menu is written back with one price replaced: at is 0 for the first item
        // alone, and every other item stays as it was.
        const items = stored.items.map((item, at) => (at ? item : { ...item, general_price: 99_000 }));
        await ask('PATCH', '/api/sales-types/5', { multi_menu: { ...stored, items } });
      },
      async mine(form) {
        // The second item's id is read from the service, to find its row in the layer that opens
        // above the form.
        const { id } = (await menu()).items[1]!;
        await form.locator('[data-menu-items]').click();
        await office.locator(`.layer [data-row="item:${id}"] [data-tier="general"]`).first().fill('88.000');
        // This submits the layer only; the form beneath it is submitted by the test afterwards.
        await office.locator('.layer [type="submit"]').click();
      },
      stored: async () => (await menu()).items.slice(0, 2).map(({ general_price }) => general_price),
      expected: [99_000, 88_000],
    },
    {
      what: 'a recipe',
      page: 'classic/ingredient-ratio',
      open: ['tr[data-row="1"]'],
      theirs: async () => {
        const { base } = (await ask('GET', RECIPE)) as unknown as { base: object[] };
        // Adds a line after those already there, while the form changes the first. The expected
        // 0.5 and 2 are therefore the changed old line and the added one.
        await ask('PUT', RECIPE, { base: [...base, ...recipe([5, 2])], groups: [] });
      },
      mine: form => form.locator('.ratio-lines .sheet-row input').first().fill('0.5'),
      stored: async () => {
        const { base } = (await ask('GET', RECIPE)) as unknown as { base: Row[] };
        return base.map(({ quantity }) => quantity);
      },
      expected: [0.5, 2],
    },
    {
      what: "an area's menu",
      page: 'operations',
      open: ['[data-edit-area="1"]', '.modal summary', '[data-area-menu]'],
      theirs: () => ask('PUT', '/api/table-groups/1/items', { item_ids: [4, 5] }),
      // The form was opened before items 4 and 5 were stored, so ticking 6 must add to them and
      // not replace them.
      mine: async form => {
        await form.locator('[name="menu_restricted"]').check();
        await form.locator('[data-group-item="6"]').check();
      },
      stored: () => valuesOf('/api/table-groups/1/items', 'item_id'),
      expected: [4, 5, 6],
    },
  ];
  for (const { what, page, open, theirs, mine, stored, expected } of LISTS)
    test(`two people change ${what}, and both changes stay`, async () => {
      // Passing by the dashboard leaves the page that the last test used, so it is opened afresh
      // even when two entries in a row share it, as the two in the catalog do.
      await goTo(office, 'dashboard');
      await goTo(office, page);
      // Each press can bring up what the next one needs, so they are made one after the other.
      for (const button of open) await office.locator(button).first().click();
      await form().waitFor();
      await theirs();
      await mine(form());
      await submit();
      await form().waitFor({ state: 'detached' });
      assert.deepEqual(await stored(), expected);
    });

  test('an employee whose PIN got lost with the reply is there once, and gets another one', async () => {
    await open('classic/employees', '[data-new-employee]');
    await type({ first_name: 'Magang', email: 'magang@kopinusantara.example', password: 'wulan-pagi-1' });
    await type({ confirm_password: 'wulan-pagi-1', role_profile_id: '4' });
    await form().locator('[data-choose-outlets]').click();
    await form().locator('[name="store_ids"]').first().check();
    // The employee is made, but the PIN was in the reply. The page has to say so and offer a new
    // PIN, as making the employee again would not be right.
    program.sandbox.addFault({ match: '^POST /api/users', cut: 'after' });
    await submit();
    await office.getByText('the answer with its PIN got lost').waitFor();
    program.sandbox.clearFaults();
    await office.click('[data-set-pin]');
    await type({ pos_pin: '4826' });
    await submit();
    await form().waitFor({ state: 'detached' });
    const people = await askService<Row[]>(program, 'GET', '/api/users?company_id=1');
    // The email tells this employee apart; a second entry would mean that the lost reply led to
    // another one.
    assert.equal(people.filter(({ email }) => email === 'magang@kopinusantara.example').length, 1);
  });

  test('a stock draft that somebody else has changed is not finished without their lines', async () => {
    const documents = '/api/ingredient-workspace/documents';
    const line = (ingredient_id: number, quantity: number) => ({ ingredient_id, quantity, unit_cost: 100 });
    const draft = { ingredient_reason: 'purchase', document_time: Date.now(), status: 'draft', lines: [line(1, 2)] };
    await askService(program, 'POST', documents, { store_id: 1, ...draft });
    const drafts = await askService<Row[]>(program, 'GET', `${documents}?store_id=1`);
    // The id is not taken from the reply to the POST; the highest one belongs to the draft made
    // last.
    const id = Math.max(...drafts.map(row => Number(row['id'])));
    await goTo(office, 'dashboard');
    await open('classic/ingredient-in', `tr[data-row="${id}"]`);
    // Somebody adds a second line while the form still shows one. Finishing from the form would
    // lose that line, so it has to be refused.
    await ask('PATCH', `${documents}/${id}`, { store_id: 1, ...draft, lines: [line(1, 2), line(2, 24)] });
    await type({ notes: 'Untuk akhir pekan' });
    await Promise.all([
      office.getByText('Somebody else has changed this draft. Open it again.').waitFor(),
      office.locator('#modal-root [type="submit"].primary').click(),
    ]);
    // The refusal leaves the form open with what was typed, so the notes are not lost.
    assert.equal(await form().locator('[name="notes"]').inputValue(), 'Untuk akhir pekan');
    const { status, lines } = (await ask('GET', `${documents}/${id}`)) as unknown as Row;
    // Still a draft, and with both lines: the refused press changed nothing of it.
    assert.deepEqual([status, (lines as Row[]).length], ['draft', 2]);
  });
});
