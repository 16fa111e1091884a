/*
 * Runs the wallet dialog and the entry below the cards against a fake main page, with real DOM
 * elements to read back. `connect` installs that page with the rights of one case and has to come
 * before the call under test, since the controls look rights and requests up on it. The fake
 * dialog writes its body into `#modal-root`, where `offered` collects the buttons.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import { usePage } from '../../../../tools/testing/page-globals';
import type { TopupRow } from '../../../shared/requests/service/loyalty';
import { connectMainPage } from './operations-context';
import { manageWallet, walletControls } from './wallet-controls';

/**
 * Frozen, so its button must ask for the opposite: "card-freeze false".
 */
const card = { id: 4, card_name: 'Emas', card_number: 'AB-1', balance: 5, frozen: true };
const row = { id: 1, public_id: 'T-1', paid_amount: 100, amount: 110, create_time: 1, bonus_points_snapshot: 0 };
/**
 * One row for each outcome: 1 can be corrected, 2 lacks the points snapshot, 3 is already
 * reversed.
 */
const history = [
  row,
  { ...row, id: 2, bonus_points_snapshot: null },
  { ...row, id: 3, reversal_id: 9, reversal_reason: 'Salah paket' },
] as TopupRow[];

describe("what may be done with a member's cards", () => {
  usePage('<div id="modal-root"></div><main></main>');

  function connect(...rights: string[]): void {
    const text = { tr: String, idr: String, number: String, dateTime: String, titleCase: String };
    connectMainPage({
      ...text,
      state: { storeId: 7 },
      can: (right: string) => rights.includes(right),
      noteDialog: () => () => true,
      modal: ({ body }: { body: string }) => {
        document.querySelector('#modal-root')!.innerHTML = body;
      },
      api: async (url: string) => ({
        data: url.includes('history') ? history : { member: { name: 'Ayu' }, cards: [card] },
      }),
    } as never);
  }
  // The value after the name is the top-up's id or else the frozen state to set; "card-replace"
  // has neither, and `trim` drops the space.
  const offered = () =>
    [...document.querySelectorAll<HTMLElement>('#modal-root [data-pos-operation]')].map(({ dataset }) =>
      `${dataset['posOperation']} ${dataset['transactionId'] ?? dataset['frozen'] ?? ''}`.trim(),
    );

  test('follows the rights, and what is known of each top-up', async () => {
    // The second case lacks `payments`, so the history isn't read and there is no row to correct.
    const cases: [rights: string[], operations: string[]][] = [
      [['member_card_admin'], ['card-freeze false', 'card-replace']],
      [['member_topup_corrections'], []],
      [['member_topup_corrections', 'payments'], ['topup-correct 1']],
    ];
    for (const [rights, operations] of cases) {
      connect(...rights);
      await manageWallet(9);
      assert.deepEqual(offered(), operations, rights.join());
    }
    // Looks at the dialog that the last case left open; the `s` flag lets the dot cross line
    // breaks.
    assert.match(
      document.querySelector('#modal-root')!.textContent!,
      /reviewed adjustment required.*Reversed · Salah paket/s,
    );
  });

  test('is offered below the cards, where frozen ones are marked', () => {
    const main = document.querySelector('main')!;
    const shown = (...rights: string[]) => {
      // Built anew for each call, because notes and buttons are added to what is there and would
      // pile up.
      main.innerHTML = '<div class="member-wallet-overview"><section data-wallet-card="4"></section></div>';
      connect(...rights);
      walletControls({ cards: [card] } as never, 9);
      return [main.querySelector('[data-wallet-card]')!.textContent, main.querySelectorAll('button').length];
    };
    assert.deepEqual(shown(), ['Frozen — balance and history preserved', 0]);
    assert.deepEqual(shown('member_topup_corrections'), ['Frozen — balance and history preserved', 1]);
  });
});
