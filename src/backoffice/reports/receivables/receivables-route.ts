/*
 * Brings the credit sales screen to the page: it loads the screen's script and styles, reads the
 * outlet's list through the cache, and hands the screen the services it works with. The script and
 * the list are fetched side by side, and the list is drawn only if the page is still the same. A
 * save comes back through onSaved, which starts a new cache generation and draws everything again
 * from a forced read.
 */
import type { PaymentMethod } from '../../../shared/records';
import type { ReplyTo } from '../../../shared/requests/service';
import type { ReceivableList } from '../../../shared/requests/service/books';
import { moneyText } from '../../../shared/screen/fields';
import { $ } from '../../../shell/dom';
import { notePage, noteScreen } from '../../../shell/late-replies';
import { api } from '../../../shell/request/request';
import { beginCacheGeneration, cachedPosRequest, resource } from '../../../shell/request/request-cache';
import { services } from '../../../shell/services';
import { state } from '../../../shell/state';
import { language } from '../../../shell/texts/language';
import { framework, orders } from '../../../subsystems';
import { methodName, readPaymentMethods, withMethodNames } from '../payment-names';
import type { CreditSalesFilter } from './credit-sales-context';
import { openReceivableAdjustment } from './receivable-adjustment';

/**
 * The outlet is part of the key, so one outlet's list is never taken for another's. The adjustment
 * dialog drops the list by this same key.
 */
export function receivablesCacheKey(): string {
  return `receivables:${state.storeId}`;
}

/** The outlet's customers who pay later, and what they owe. */
function receivablesData(force = false): Promise<ReceivableList> {
  const read = async () =>
    (await api<ReplyTo<'GET /api/receivables'>>(`/api/receivables?store_id=${state.storeId}`)).data;
  return cachedPosRequest(receivablesCacheKey(), force, read, Number.POSITIVE_INFINITY);
}

/** Draws them, unless somebody has gone elsewhere meanwhile. */
export async function renderReceivables(force = false): Promise<void> {
  // Noted before the wait, so that the check afterwards compares with the page on which the
  // drawing was asked for.
  const isHere = notePage();
  const [workspace, list] = await Promise.all([creditSalesWorkspace(), withMethodNames(receivablesData(force))]);
  if (isHere()) workspace.render(list);
}

/** By which a debt can be repaid: with money, that is. */
async function receivablePaymentMethods(): Promise<PaymentMethod[]> {
  const methods = await readPaymentMethods();
  // A method must be enabled and of none of these four types; paying a debt by credit, for one,
  // would only make another debt.
  return methods.filter(({ enabled, type }) => enabled && !['credit', 'free', 'points', 'member_card'].includes(type));
}

async function creditSalesWorkspace() {
  // Taken before the script is loaded, so that leaving during the load already counts as having
  // left.
  const isCurrent = noteScreen();
  const files = { file: 'credit-sales-reference.js', css: 'credit-sales-reference.css' };
  // The global read below exists only once this script has run, so the load must be awaited first.
  await framework.loadResourceEditorModule({ name: 'NalvoCreditSales', ...files, methods: ['create'] });
  const { tr, modal, closeModal, toast, can, dateTime, storeDateTimeInput, epochFromStoreDateTime } = services;
  return globalThis.NalvoCreditSales!.create({
    host: $('#main-content')!,
    filters: filtersOf(Number(state.storeId)),
    language: language(),
    tr,
    api,
    modal,
    closeModal,
    toast,
    money: exactRupiah,
    date: dateTime,
    dateInput: storeDateTimeInput,
    epoch: epochFromStoreDateTime,
    storeId: Number(state.storeId),
    userName: state.boot?.user.name ?? '',
    canCreate: can('finance', 'create'),
    canUpdate: can('finance', 'update'),
    canDelete: can('finance', 'delete'),
    members: () => resource('members'),
    paymentMethods: receivablePaymentMethods,
    methodName,
    viewOrder: orders.viewOrder,
    adjust: openReceivableAdjustment,
    isCurrent,
    async onSaved() {
      // Runs whether or not the screen is still open, because the saved change makes earlier reads
      // out of date either way.
      beginCacheGeneration();
      if (isCurrent()) await renderReceivables(true);
    },
  });
}

/**
 * Hands out the very object kept in the shell's state, one for each outlet. The screens write into
 * it, so search, status and page outlast a redraw; a copy would lose them.
 */
function filtersOf(storeId: number): CreditSalesFilter {
  state.creditSalesFilters ??= {};
  state.creditSalesFilters[storeId] ??= {};
  return state.creditSalesFilters[storeId];
}

/** Rp12.500,5 */
function exactRupiah(value: number | string | null | undefined): string {
  // Null, empty text and anything that is no number count as 0. Rounding to two decimals comes
  // before the sign is chosen: 12500.456 becomes 12500.46, and -0.001 becomes zero and gets no
  // minus.
  const amount = Math.round((Number(value) || 0) * 100) / 100;
  return `${amount < 0 ? '-' : ''}Rp${moneyText(Math.abs(amount))}`;
}
