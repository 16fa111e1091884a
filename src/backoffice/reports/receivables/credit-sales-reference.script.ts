/*
 * Publishes one global object whose create function binds the list, the editor, the statement and
 * the repayment to a single workspace. The caller lends the context, and the functions handed back
 * all read and change that same workspace, so an account loaded by one is in hand for the others.
 * Another call of create starts with an empty workspace and its own request count, while the
 * filters stay with whoever lent them.
 */
import type { ReceivableAccount, ReceivableTransaction } from '../../../shared/records';
import type { ReceivableList } from '../../../shared/requests/service/books';
import type { Lent } from '../../../shared/screen/stand-ins';
import { editor } from './credit-account-editor';
import { repayment } from './credit-repayment';
import type { CreditSalesContext, CreditSalesWorkspace } from './credit-sales-context';
import { render } from './credit-sales-list';
import { creditCopy } from './credit-sales-texts';
import { statement } from './credit-statement';
import { filteredRows } from './credit-statement-rows';

/** The accounts of customers who pay later. */
function create(lent: Lent<CreditSalesContext, 'methodName'>) {
  // The fallback shows a payment method by its key. It stands before the spread so that a lent
  // methodName replaces it.
  const context: CreditSalesContext = { methodName: key => key, ...lent };
  const workspace: CreditSalesWorkspace = {
    context,
    tr: creditCopy(context.language, context.tr),
    list: { accounts: [] },
    requestSequence: 0,
    account: null,
    transactions: [],
    summary: null,
    isServerPaged: false,
  };
  return {
    render: (list: ReceivableList): void => render(workspace, list),
    editor: (account?: ReceivableAccount): void => editor(workspace, account),
    statement: (accountId: number): Promise<void> => statement(workspace, accountId),
    repayment: (accountId: number): Promise<void> => repayment(workspace, accountId),
    filteredRows: (): ReceivableTransaction[] => filteredRows(workspace),
  };
}

const creditSales = { create };
globalThis.NalvoCreditSales = creditSales;

declare global {
  var NalvoCreditSales: typeof creditSales | undefined;
}
