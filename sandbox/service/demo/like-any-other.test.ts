/*
 * Compares the demo business with a newly opened one, so that the demo holds nothing that the
 * program itself would not make. Records are created in the new business through the office's own
 * form, then read from both services over the same paths. `differences` turns each pair into a
 * list of field paths, and `unexplained` sets these against the reasons written in the test. A
 * test fails on a difference without a reason, and also on a reason that no longer applies.
 */
import assert from 'node:assert/strict';
import { after, before, describe, mock, test } from 'node:test';
import { isDeepStrictEqual } from 'node:util';
import { useDemoService, useNewBusiness } from '../../../tools/testing/demo-service';
import { drawMainPage, MAIN_PAGE } from '../../../tools/testing/main-page';
import { usePage } from '../../../tools/testing/page-globals';
import { until } from '../../../tools/testing/until';
import '../../../src/backoffice/catalog/fees/fee-editor.script';
import { openResourceModal } from '../../../src/backoffice/framework/editor/resource-editor';
import type { Boot } from '../../../src/shared/records';
import { connectSubsystems } from '../../../src/shell/connect-subsystems';
import { $ } from '../../../src/shell/dom';
import { state } from '../../../src/shell/state';

/** By reason, the fields in which the demo differs from a business that has just signed up. */
type Differences = Record<string, string[]>;

/**
 * For `name` this gives `name`, `name_zh`, `name_ko` and `name_ja`. The cases cut off the first,
 * since both records are found by the same name.
 */
const inFourLanguages = (field: string) => [field, `${field}_zh`, `${field}_ko`, `${field}_ja`];

describe('the demo is a business like any other', () => {
  usePage(MAIN_PAGE);
  const demo = useDemoService();
  const fresh = useNewBusiness();

  // The page is drawn and `fetch` points at the new business before any form opens, so whatever
  // the form sends lands there and not in the demo.
  before(async () => {
    connectSubsystems();
    drawMainPage();
    mock.method(globalThis, 'fetch', fresh.fetch);
    Object.assign(state, { cache: {}, storeId: 1, boot: (await fresh.ask('GET /api/bootstrap')) as unknown as Boot });
  });
  // The state and the mocked functions are global to the process, so they are put back here.
  after(() => {
    mock.restoreAll();
    Object.assign(state, { cache: {}, storeId: null, boot: null });
  });

  /** Makes a record of the new business in the office's form. */
  async function make(type: string, fields: Record<string, string>, mode?: string): Promise<void> {
    // Null stands for a record that doesn't exist yet. A field name that the form lacks makes the
    // loop below throw, so a renamed input shows up at once.
    await openResourceModal(type, null, mode);
    for (const [name, value] of Object.entries(fields))
      $<HTMLInputElement>(`#resource-form [name="${name}"]`)!.value = value;
    $('#resource-form')!.dispatchEvent(new Event('submit', { bubbles: true, cancelable: true }));
    // Saving goes on after the event returns. The form's disappearance is the sign that it is
    // done, and reading earlier could miss the record.
    await until(() => !$('#resource-form'));
  }

  // Gives undefined when no row has the name. Compared with a real row, that yields one empty
  // path, which no reason here covers.
  const rowOf = async (business: typeof demo, type: string, name: string) => {
    const { data } = await business.ask(`GET /api/resources/${type}?store_id=1`);
    return data.find((row: { name: string }) => row.name === name);
  };

  test('its records are what the forms of the office make', async () => {
    // Each case holds type, name, what is typed into the form, the expected differences, and for
    // some the mode in which the form opens.
    const cases: [type: string, name: string, asked: Record<string, string>, Differences, mode?: string][] = [
      [
        ...(['stores', 'Menteng', {}] as const),
        {
          'where it is, and how it is reached': ['address', 'province', 'city', 'phone', 'email'],
          'names in other languages': inFourLanguages('name').slice(1),
          'a logo was uploaded': ['logo_url'],
          'staff clock in there': [
            ...['attendance_enabled', 'attendance_radius_m', 'attendance_latitude', 'attendance_longitude'],
          ],
          'it is open late': ['daily_closing_time'],
        },
      ],
      ['fees', 'PB1 10%', { value: '10' }, {}, 'tax'],
      ['fees', 'Service 5%', { value: '5' }, { 'it is called a service charge': ['fee_type'] }],
      [
        ...(['categories', 'Kopi', {}] as const),
        {
          'its name in another language': ['bilingual_name'],
          'a colour, for its button': ['color'],
        },
      ],
      [
        ...(['toppings', 'Extra shot', { price: '6000' }] as const),
        { 'names in other languages': inFourLanguages('name').slice(1), 'a group of their own': ['category_id'] },
      ],
    ];
    for (const [type, name, asked, expected, mode] of cases) {
      await make(type, { name, ...asked }, mode);
      const [made, own] = await Promise.all([rowOf(fresh, type, name), rowOf(demo, type, name)]);
      // The name stands on both sides only so that a failure tells which case it was.
      assert.deepEqual([name, unexplained(differences(made, own), expected)], [name, []]);
    }
  });

  test('so many of a size can be left as in any other', async () => {
    // The limit below goes to the first size in each list, so the new business needs a dish with a
    // size before the loop.
    const { data: dish } = await fresh.ask('POST /api/resources/items', { store_id: 1, name: 'Kopi', sell_price: 0 });
    const size = { store_id: 1, item_id: dish.id, name: 'Besar', general_price: 20_000 };
    assert.equal((await fresh.ask('POST /api/resources/options', size)).status, 201);
    for (const business of [fresh, demo]) {
      const { data } = await business.ask('GET /api/resources/options?store_id=1');
      const { status } = await business.ask(`PUT /api/sale-quantity-limits/options/${data[0].id}`, { remaining: 3 });
      assert.equal(status, 200);
    }
  });

  test('its outlet begins with what every outlet has', async () => {
    const cases: [path: string, Differences][] = [
      [
        'company',
        {
          'its name': ['brand_name', 'legal_name', 'legal_type'],
          'where it is, and how it is reached': [
            ...['province', 'city', 'district', 'postal_code', 'npwp_address'],
            ...['email', 'phone', 'website_url', 'landing_page_slug'],
          ],
        },
      ],
      [
        'sales-types',
        {
          'what is charged where': ['Dine In.fee', 'Take Away.fee', 'Delivery.fee'],
          'nobody counts small coins': ['Dine In.rounding_enabled', 'Take Away.rounding_enabled'],
          'menus of their own': ['GrabFood', 'GoFood'],
        },
      ],
      ['payment-methods', { 'own ways to pay': ['EDC Lama', 'GoFood', 'GrabFood', 'Voucher Mall'].map(methodOf) }],
      [
        'online-outlets/1',
        { 'what guests read of it': ['rules.info', 'rules.by_week', 'rules.d'], 'it has tables': ['tables'] },
      ],
      [
        'settings',
        {
          'guests may tip, and book a table': ['customer_tipping_enabled', 'rules'],
        },
      ],
      [
        'member-points-settings',
        { 'points are earned, and pay': ['accumulation', 'earn', 'redeem', 'redemption', 'max'] },
      ],
      ['cashier-profile', { 'printers for bar, kitchen and cups': ['printers'] }],
      [
        'receipt-profile',
        {
          'its name stands above that of a district': ['layout.outlet_name'],
          'its dishes add up to the subtotal': ['layout.templates.lobby.after_discount'],
          'service comes before the tax on it, as at the register': ['layout.service_charge_before_tax'],
        },
      ],
      [
        'sales-settings',
        { 'it is open late': ['rules.daily_closing_time'], 'it has sold something': ['last_settlement'] },
      ],
      ['delivery-settings', { 'it delivers, from there and for so much': ['rules'] }],
      ['customer-menu-profile', { 'its colours and words': ['profile'] }],
    ];
    for (const [path, expected] of cases) {
      // `company` and paths ending in `/1` are asked without a query; the others name the outlet
      // in it.
      const query = /^company|\/1$/.test(path) ? '' : '?store_id=1';
      const [made, own] = await Promise.all([fresh, demo].map(business => business.ask(`GET /api/${path}${query}`)));
      assert.deepEqual([path, unexplained(differences(made!.data, own!.data), expected)], [path, []]);
    }
  });
});

const methodOf = (name: string) => `methods.${name}`;

/** Differences without a reason, and reasons without a difference. A reason stands for all that begins so. */
function unexplained(found: string[], expected: Differences): string[] {
  // Matching is by the start of the text, not by whole fields: `rules` covers `rules.info`, and
  // `earn` would cover `earning_enabled`. But `redeem` doesn't cover `redemption`, so the points
  // case lists both.
  const explained = Object.values(expected).flat();
  return [
    ...found.filter(path => !explained.some(start => path.startsWith(start))),
    ...explained.filter(start => !found.some(path => path.startsWith(start))),
  ];
}

/**
 * Skipped at every depth, because `differences` applies the list again in each nested record.
 */
const OWN = ['id', 'public_id', 'store_id', 'company_id', 'create_time', 'update_time', 'sort_order'];

/** Where two records aren't the same. A text that was left empty is as good as none. Rows are told apart by their names. */
function differences(one: unknown, other: unknown, path = ''): string[] {
  const [fields, others] = [one, other].map(fieldsOf);
  // As soon as one side has no fields the two are compared whole, so a row that only the demo has
  // gives one path, such as `methods.GoFood`, and not one for each of its fields. Null, undefined
  // and an empty text count as equal; 0 and false do not equal them.
  if (!fields || !others) return isDeepStrictEqual(one ?? '', other ?? '') ? [] : [path];
  const names = Object.keys({ ...fields, ...others }).filter(name => !OWN.includes(name));
  return names.flatMap(name => differences(fields[name], others[name], path ? `${path}.${name}` : name));
}

function fieldsOf(value: unknown): Record<string, unknown> | undefined {
  if (!value || typeof value !== 'object') return undefined;
  if (!Array.isArray(value)) return value as Record<string, unknown>;
  // Rows with a name or key become fields, so their order doesn't matter, and of two with the same
  // name the last one stays. An empty list passes too and gives no fields, so each row on the
  // other side is reported by itself. Other lists are compared whole, in order.
  const isNamed = value.every(row => row && typeof row === 'object' && ('name' in row || 'key' in row));
  return isNamed ? Object.fromEntries(value.map(row => [row.name ?? row.key, row])) : undefined;
}
