import { readFileSync } from 'node:fs';
import {
  isBinaryExpression,
  isCallExpression,
  isDeleteExpression,
  isObjectLiteralExpression,
  isPostfixUnaryExpression,
  isPrefixUnaryExpression,
  isPropertyAssignment,
  isShorthandPropertyAssignment,
  type Node,
  type ObjectLiteralElementLike,
} from 'typescript/ast';
import { API } from 'typescript/sync';
import { filesBelow } from '../build/source-files';

/** The fields of `state` that one file alone changes, through operations that say what happens. */
const OWNERS: Record<string, string> = {
  backofficeLoading: 'src/shell/dialogs/notices.ts',
  cache: 'src/shell/request/request-cache.ts',
  cartPreviewRequest: 'src/register/ticket/prices/cart-preview.ts',
  cashierPrintSelection: 'src/register/ticket/open-bill.ts',
  cashierSelectedShiftId: 'src/register/workspace/shifts/shift-controls.ts',
  cashierShiftView: 'src/register/workspace/shifts/shift-controls.ts',
  cashierTableEdit: 'src/register/ticket/open-bill.ts',
  cashierTableNameSort: 'src/register/ticket/channel/table-name-sort.ts',
  cashierTableOperations: 'src/register/ticket/open-bill.ts',
  cashierTableOrder: 'src/register/ticket/open-bill.ts',
  checkoutOpening: 'src/register/ticket/placing/checkout-hand-off.ts',
  dismissedTips: 'src/shell/help/help-preferences.ts',
  editingOrderId: 'src/register/ticket/open-bill.ts',
  helpInspect: 'src/shell/help/help-surfaces.ts',
  helpMode: 'src/shell/help/help-preferences.ts',
  helpTarget: 'src/shell/help/help-surfaces.ts',
  helpTimer: 'src/shell/help/help-surfaces.ts',
  memberPickerReturn: 'src/register/workspace/members/members-view.ts',
  nativeLocalLanCap: 'src/offline/status/offline-status.ts',
  'offlineMode.active': 'src/offline/offline-mode.ts',
  'offlineMode.approvals': 'src/register/approvals/admin-approvals.ts',
  'offlineMode.checkoutReplay': 'src/offline/replay/saved-bill-check.ts',
  'offlineMode.clockReceivedAt': 'src/offline/status/offline-status.ts',
  'offlineMode.copyLags': 'src/offline/offline-mode.ts',
  'offlineMode.dataRefreshInFlight': 'src/register/views/opening/cashier-data-refresh.ts',
  'offlineMode.dataRefreshOnReconnect': 'src/register/views/opening/cashier-data-refresh.ts',
  'offlineMode.lastError': 'src/shell/silent-failures.ts',
  'offlineMode.localFirst': 'src/offline/offline-mode.ts',
  'offlineMode.mappings': 'src/offline/replay/saved-order-delivery.ts',
  'offlineMode.mutationSaveQueue': 'src/offline/changes/save-queue.ts',
  'offlineMode.savedSyncCheck': 'src/offline/replay/saved-work-check.ts',
  'offlineMode.sessionEnded': 'src/offline/replay/sync-session.ts',
  'offlineMode.sessionRecovery': 'src/offline/replay/sync-session.ts',
  'offlineMode.snapshot': 'src/offline/offline-mode.ts',
  'offlineMode.status': 'src/offline/status/offline-status.ts',
  'offlineMode.syncPromise': 'src/offline/replay/sync-run.ts',
  'offlineMode.syncing': 'src/offline/replay/sync-run.ts',
  order: 'src/register/ticket/open-bill.ts',
  pendingPosOrderCancellations: 'src/register/workspace/cancellation/pending-cancellations.ts',
  posNavigationController: 'src/shell/navigation/router.ts',
  posPendingWrites: 'src/shell/request/request-wire.ts',
  posRefreshRestarting: 'src/bridge/updates/page-refresh-guard.ts',
  posWriteRevision: 'src/shell/request/request-wire.ts',
  submittingOrder: 'src/register/ticket/placing/order-placement.ts',
  tutorial: 'src/shell/help/help-preferences.ts',
};

/** Who changes a field that belongs to another file, one line a breach. Tests may set the stage as they like. */
export function breachesOfStateOwners(): string[] {
  const files = filesBelow('src').filter(file => file.endsWith('.ts') && !/\.(test|fixture|d)\.ts$/.test(file));
  return writesToState(files).flatMap(({ field, place }) => {
    const owner = OWNERS[field];
    return !owner || place.startsWith(`${owner}:`) ? [] : [`${place}: state.${field} is changed in ${owner} only`];
  });
}

export interface StateWrite {
  /** `order`, or `offlineMode.active` */
  field: string;
  /** File and line. */
  place: string;
}

/** Parsing every file would take long. */
const MAY_WRITE =
  /\b(?:state|offlineMode)\b[\w!.]*\s*(?:[^\s\w=!<>(),.;:]*=[^=>]|\+\+|--)|(?:\+\+|--|delete |assign\(\s*)(?:state|offlineMode)\b/;
const ASSIGNMENT = /^[^=!<>]*=$|^(?:<<|>>>?)=$/;

/** Every place in these files that gives a field of `state` another value. */
export function writesToState(files: string[]): StateWrite[] {
  const compiler = new API();
  try {
    return files.flatMap(file => {
      if (!MAY_WRITE.test(readFileSync(file, 'utf8'))) return [];
      const { sourceFile } = compiler.createSourceFileFromFile(file);
      const writes: StateWrite[] = [];
      const visit = (node: Node): void => {
        for (const field of fieldsWritten(node))
          writes.push({ field, place: `${file}:${sourceFile.text.slice(0, node.getStart()).split('\n').length}` });
        node.forEachChild(visit);
      };
      visit(sourceFile);
      return writes;
    });
  } finally {
    compiler.close();
  }
}

function fieldsWritten(node: Node): string[] {
  if (isBinaryExpression(node))
    return ASSIGNMENT.test(node.operatorToken.getText()) ? fieldOf(node.left.getText()) : [];
  if (isDeleteExpression(node)) return fieldOf(node.expression.getText());
  if (isPostfixUnaryExpression(node) || isPrefixUnaryExpression(node))
    return /^(?:\+\+|--)|(?:\+\+|--)$/.test(node.getText()) ? fieldOf(node.operand.getText()) : [];
  if (!isCallExpression(node) || node.expression.getText() !== 'Object.assign') return [];
  const [target, ...values] = node.arguments;
  return values.flatMap(keysIn).flatMap(key => fieldOf(`${target!.getText()}.${key}`));
}

/** `offlineMode` is often taken out of `state` first. */
function fieldOf(path: string): string[] {
  const [, field] = /^(?:state\.)?((?<=\.)\w+|offlineMode\.\w+)$/.exec(path.replaceAll('!', '')) ?? [];
  return field ? [field] : [];
}

/** Also those of a record that is assigned on a condition only. */
function keysIn(value: Node): string[] {
  if (isObjectLiteralExpression(value)) return value.properties.flatMap(keyOf);
  const keys: string[] = [];
  value.forEachChild(child => void keys.push(...keysIn(child)));
  return keys;
}

function keyOf(property: ObjectLiteralElementLike): string[] {
  return isPropertyAssignment(property) || isShorthandPropertyAssignment(property) ? [property.name.getText()] : [];
}
