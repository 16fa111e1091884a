/*
 * Shows the transactions of one card, or of the member's points, a page at a time in a dialog.
 * Each page is a new call of openMemberWalletHistory, which fetches, draws and then binds its
 * three buttons. The way back is kept in the arguments alone: the cursor of the shown page and
 * those of the pages before it, so nothing has to be reset when the dialog closes. columnsOf picks
 * the columns for the kind of history, and the small functions below it fill the cells.
 */
import { html, type Markup, raw } from '../../shared/page/html';
import type { MemberCardAccount, PointTransaction, WalletTransaction } from '../../shared/records';
import type { HistoryPage } from '../../shared/requests/service/loyalty';
import { type Column, tableMarkup } from '../../shared/screen/data-table';
import { modal, noteOpening } from '../../shell/dialogs/dialogs';
import { toast } from '../../shell/dialogs/notices';
import { $ } from '../../shell/dom';
import { api } from '../../shell/request/request';
import { state } from '../../shell/state';
import { tr } from '../../shell/texts/language';
import { idr, number } from '../../shell/texts/money-text';
import { titleCase } from '../../shell/texts/name-text';
import { dateTime } from '../../shell/texts/store-time';
import { openMemberWallet } from './member-wallet';
import { signedMoney } from './member-wallet-content';

/**
 * Typed as both kinds at once so that one set of columns can serve both; which fields are read
 * depends on whether a card was given.
 */
type HistoryRow = WalletTransaction & PointTransaction;

/** From the system before this one. */
const LEGACY = 'Legacy gift points ·';

/** One page of a card's history, or of the member's points. `newer` are the cursors of the pages before it. */
export async function openMemberWalletHistory(
  memberId: number,
  card: MemberCardAccount | null = null,
  cursor = '',
  newer: readonly string[] = [],
): Promise<void> {
  const kind = card ? 'wallet' : 'points';
  const ofCard = card ? `&member_card_account_id=${card.id}` : '';
  // Noted before the request, so that a slow reply doesn't replace a dialog opened in the
  // meantime.
  const isCurrent = noteOpening();
  const { data, next_cursor } = await api<HistoryPage<HistoryRow>>(
    `/api/members/${memberId}/${kind}-transactions?store_id=${state.storeId}${ofCard}&before=${encodeURIComponent(cursor)}`,
  );
  if (!isCurrent()) return;
  // The position in the page serves as the row's id in the table, so it is unique within this page
  // only.
  const rows = data.map((row, index) => ({ ...row, index }));
  const empty = html`<div class="empty"><p>${tr(card ? 'No card activity.' : 'No point activity.')}</p></div>`;
  const button = (name: string, label: string, isOff = false) =>
    html`<button type="button" class="button" data-history="${name}"${isOff && ' disabled'}>${tr(label)}</button>`;
  modal({
    title: card ? `${tr('Card activity')} · ${card.card_name}` : tr('Point activity'),
    ...(card && { subtitle: card.card_number, subtitleIsName: true }),
    wide: true,
    body: html`<div class="wallet-history">${raw(tableMarkup(rows, { tr, id: ({ index }) => index, empty, columns: columnsOf(!!card) }))}</div>`,
    footer: html`${raw(button('back', 'Back to cards'))}${raw(button('newer', 'Newer', !newer.length))}${raw(button('older', 'Older', !next_cursor))}`,
  });
  // The buttons exist only once the dialog is drawn, so this comes after it. A page that can't be
  // loaded is told in a notice.
  const onPress = (name: string, work: () => Promise<void>) =>
    $(`[data-history="${name}"]`)!.addEventListener('click', () => {
      work().catch((failure: Error) => toast(tr(failure.message), 'error'));
    });
  onPress('back', () => openMemberWallet(memberId));
  // The last cursor in `newer` belongs to the page just before this one, and is taken off the list
  // on the way back. From page b with ['', 'a'] this opens 'a' with ['']. On the first page the
  // list is empty and the button is disabled.
  onPress('newer', () => openMemberWalletHistory(memberId, card, newer.at(-1), newer.slice(0, -1)));
  // The shown page's own cursor joins the list. From the first page, '' with [], the next cursor
  // 'a' opens 'a' with [''].
  onPress('older', () => openMemberWalletHistory(memberId, card, next_cursor!, [...newer, cursor]));
}

function columnsOf(ofCard: boolean): Column<HistoryRow>[] {
  const signedPoints = (points: number) => `${points >= 0 ? '+' : ''}${number(points)}`;
  const figure = (title: string, text: (row: HistoryRow) => string): Column<HistoryRow> => ({
    title: tr(title),
    figure: true,
    cell: row => html`${text(row)}`,
  });
  // A card's row shows the change in stored value and what was paid for it; a points row has just
  // the change in points.
  const moved = ofCard
    ? [figure('Stored value', row => signedMoney(row.amount)), figure('Paid', paid)]
    : [figure('Points', row => signedPoints(row.points))];
  return [
    { title: tr('Date'), cell: row => html`${dateTime(row.create_time)}` },
    { title: tr('Operation'), cell: operation },
    ...moved,
    figure('Balance after', ({ balance_after }) => (ofCard ? idr(balance_after) : number(balance_after))),
    { title: tr('Reference'), cell: reference },
  ];
}

function operation({ transaction_type, payment_method_name: method }: HistoryRow): Markup {
  return html`${tr(titleCase(transaction_type))}${raw(!!method && html`<small>${tr(method)}</small>`)}`;
}

/**
 * Only these two kinds have a paid amount to show, 0 if none is given. The dash tells "doesn't
 * apply" from a payment of 0.
 */
function paid({ transaction_type, paid_amount }: HistoryRow): string {
  return ['topup', 'adjustment'].includes(transaction_type) ? idr(paid_amount ?? 0) : '—';
}

/**
 * An order number goes before any other reference. A reference with the legacy beginning is
 * replaced as a whole by a translated text, and what follows that beginning isn't shown.
 */
function reference({ order_number, reference }: HistoryRow): Markup {
  if (order_number) return html`<span data-no-translate>${order_number}</span>`;
  if (reference?.startsWith(LEGACY)) return html`${tr('Legacy gift points')}`;
  return html`<span data-no-translate>${reference || '—'}</span>`;
}
