/*
 * Finds the places in the source that change a field of the shared `state` and reports those
 * outside the files named as owners of that field. Files are narrowed down first by name, then by
 * whether they import the state, then by a quick look at their text; what is left is parsed and
 * walked node by node. Each node is turned into the names of the fields it writes, and these names
 * are the keys of the table of owners. The walk works on the text of expressions and knows no
 * types, so variables count by their name alone.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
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
import { importsIn } from './import-circles';

/**
 * The fields of `state` that one file alone changes, through operations that say what happens. Some have a few writers, or a
 * folder of them: nobody joins those.
 */
const OWNERS: Record<string, string | string[]> = {
  apkResumePending: [
    'src/offline/copy/session-restore.ts',
    'src/offline/offline-context.ts',
    'src/shell/account/sign-out.ts',
  ],
  backofficeLoading: 'src/shell/dialogs/notices.ts',
  boot: [
    'src/offline/copy/offline-activation.ts',
    'src/offline/copy/session-restore.ts',
    'src/offline/local-register/outlet-settings.ts',
    'src/offline/local-register/provisioning.ts',
    'src/offline/replay/sync-session.ts',
    'src/register/views/opening/pos-access.ts',
    'src/shell/account/sign-out.ts',
    'src/shell/lock/pos-lock.ts',
    'src/shell/start/bootstrap.ts',
  ],
  cache: 'src/shell/request/request-cache.ts',
  cart: 'src/register/ticket/ticket-in-hand.ts',
  cartDraftId: 'src/register/ticket/ticket-in-hand.ts',
  cartDraftRevision: 'src/register/ticket/ticket-in-hand.ts',
  cartDraftScope: 'src/register/ticket/ticket-in-hand.ts',
  cartMeta: 'src/register/ticket/ticket-in-hand.ts',
  cartPreview: 'src/register/ticket/',
  cartPreviewRequest: 'src/register/ticket/prices/cart-preview.ts',
  cashierPrintSelection: 'src/register/ticket/open-bill.ts',
  cashierProfile: [
    'src/devices/cashier-profile.ts',
    'src/offline/changes/register-settings.ts',
    'src/offline/changes/save-change.ts',
    'src/offline/copy/offline-pos-data.ts',
    'src/offline/copy/session-restore.ts',
    'src/offline/local-register/catch-up.ts',
    'src/offline/local-register/register-entry.ts',
    'src/offline/local-register/reload-orders.ts',
    'src/offline/offline-context.ts',
    'src/register/data/cashier-profile.ts',
    'src/register/views/render-pos.ts',
  ],
  cashierSelectedMemberId: 'src/register/workspace/members/',
  cashierSelectedShiftId: 'src/register/workspace/shifts/shift-controls.ts',
  cashierShiftView: 'src/register/workspace/shifts/shift-controls.ts',
  cashierTableEdit: 'src/register/ticket/open-bill.ts',
  cashierTableNameSort: 'src/register/ticket/channel/table-name-sort.ts',
  cashierTableOperations: 'src/register/ticket/open-bill.ts',
  cashierTableOrder: 'src/register/ticket/open-bill.ts',
  checkoutOpening: 'src/register/ticket/placing/while-payment-opens.ts',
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
  'offlineMode.refusal': ['src/offline/local-register/sync-loop.ts', 'src/offline/replay/replay-run.ts'],
  'offlineMode.refusals': ['src/offline/replay/replay-run.ts', 'src/offline/status/refused-work.ts'],
  'offlineMode.remoteRevision': 'src/offline/local-register/',
  'offlineMode.savedSyncCheck': 'src/offline/replay/saved-work-check.ts',
  'offlineMode.sessionEnded': 'src/offline/replay/sync-session.ts',
  'offlineMode.sessionRecovery': 'src/offline/replay/sync-session.ts',
  'offlineMode.snapshot': 'src/offline/offline-mode.ts',
  'offlineMode.status': 'src/offline/status/offline-status.ts',
  'offlineMode.syncing': 'src/offline/replay/sync-run.ts',
  'offlineMode.syncPromise': 'src/offline/replay/sync-run.ts',
  'offlineMode.syncRetry': 'src/offline/replay/sync-pause.ts',
  order: 'src/register/ticket/open-bill.ts',
  outletSelectionRequired: 'src/shell/account/',
  pendingPosOrderCancellations: 'src/register/workspace/cancellation/pending-cancellations.ts',
  // Beside the file that puts bills into all lists: who makes a list anew, and changes that the device can take back.
  'posData.orders': [
    'src/offline/changes/order-state.ts',
    'src/offline/copy/offline-views.ts',
    'src/offline/local-register/provisioning.ts',
    'src/offline/local-register/reload-orders.ts',
    'src/offline/local-register/working-orders.ts',
    'src/shell/known-bills.ts',
  ],
  posData: [
    'src/devices/settings/network/register-network-tab.ts',
    'src/offline/copy/offline-pos-data.ts',
    'src/offline/copy/session-restore.ts',
    'src/offline/local-register/register-entry.ts',
    'src/offline/local-register/reload-orders.ts',
    'src/offline/offline-context.ts',
    'src/offline/replay/replay-outcome.ts',
    'src/register/views/opening/painted-data.ts',
    'src/register/views/render-pos.ts',
  ],
  posNavigationController: 'src/shell/navigation/router.ts',
  posPeers: ['src/offline/lite/pos-peer-network.ts', 'src/shell/bridge-events.ts'],
  posPendingWrites: 'src/shell/request/request-wire.ts',
  posRefreshRestarting: 'src/bridge/updates/page-refresh-guard.ts',
  posView: [
    'src/register/checkout/payment/finish-payment.ts',
    'src/register/views/drawing.ts',
    'src/shell/navigation/router.ts',
  ],
  posWriteRevision: 'src/shell/request/request-wire.ts',
  route: 'src/shell/navigation/',
  storeId: [
    'src/backoffice/framework/editor/outlet/outlet-steps.ts',
    'src/backoffice/framework/record-editing.ts',
    'src/offline/copy/offline-activation.ts',
    'src/offline/copy/session-restore.ts',
    'src/register/views/opening/pos-access.ts',
    'src/shell/account/outlet-choice.ts',
    'src/shell/navigation/app-shell.ts',
    'src/shell/start/bootstrap.ts',
  ],
  submittingOrder: 'src/register/ticket/placing/order-placement.ts',
  ticketDraftSelectionRequest: [
    'src/register/ticket/channel/ticket-table.ts',
    'src/register/ticket/drafts/resume-draft.ts',
    'src/register/ticket/drafts/ticket-draft.ts',
    'src/register/ticket/ticket-in-hand.ts',
    'src/register/workspace/floor/selection.ts',
  ],
  tutorial: 'src/shell/help/help-preferences.ts',
};

/** The bills that the register knows. */
const BILLS = 'posData.orders';

/** Who changes a field that belongs to another file, one line a breach. Tests may set the stage as they like. */
export function breachesOfStateOwners(): string[] {
  // Declaration files are left out along with tests and fixtures.
  const files = filesBelow('src').filter(file => file.endsWith('.ts') && !/\.(test|fixture|d)\.ts$/.test(file));
  return writesToState(files.filter(usesMainState)).flatMap(({ field, place }) => {
    // One owner, a list of them or none at all becomes a plain list.
    const owners = [OWNERS[field] ?? []].flat();
    // A field without an entry may be changed anywhere. A place starts with its file, so an owner
    // that is a folder covers all below it: `src/register/ticket/prices/cart-preview.ts:12` starts
    // with `src/register/ticket/`. The slash at the end keeps out folders whose names merely begin
    // the same.
    if (!owners.length || owners.some(owner => place.startsWith(owner))) return [];
    return [`${place}: state.${field} is changed in ${owners.join(' and ')} only`];
  });
}

/** Other pages have a `state` of their own. */
function usesMainState(file: string): boolean {
  return importsIn(readFileSync(file, 'utf8')).some(path => join(file, '..', path) === 'src/shell/state');
}

/**
 * One write. The place must begin with the path of the file, as the owners are compared with its
 * start.
 */
export interface StateWrite {
  /** `order`, or `offlineMode.active` */
  field: string;
  /** File and line. */
  place: string;
}

/** Parsing every file would take long. */
const MAY_WRITE =
  /\b(?:state|offlineMode)\b[\w!.]*\s*(?:[^\s\w=!<>(),.;:]*=[^=>]|\+\+|--)|(?:\+\+|--|delete |assign\(\s*)(?:state|offlineMode)\b|\b(?:posData|data)!?\.orders\b/;
/**
 * Takes =, +=, ??= and the shifts <<=, >>= and >>>=, but not ===, !==, <= or >=, which end in the
 * same sign.
 */
const ASSIGNMENT = /^[^=!<>]*=$|^(?:<<|>>>?)=$/;

/** Every place in these files that gives a field of `state` another value. */
export function writesToState(files: string[]): StateWrite[] {
  // One compiler serves all files, and is closed even when one of them can't be read or parsed.
  const compiler = new API();
  try {
    return files.flatMap(file => {
      // What this pattern misses is never parsed and so never reported: a new kind of write in
      // fieldsWritten has to pass here too. Letting too much through only costs time, as the walk
      // sorts out the reads.
      if (!MAY_WRITE.test(readFileSync(file, 'utf8'))) return [];
      const { sourceFile } = compiler.createSourceFileFromFile(file);
      const writes: StateWrite[] = [];
      // Goes through the whole tree, so writes inside functions, conditions and other writes are
      // found as well, the outer one first.
      const visit = (node: Node): void => {
        for (const field of fieldsWritten(node))
          writes.push({ field, place: `${file}:${sourceFile.text.slice(0, node.getStart()).split('\n').length}` });
        // The visitor must return nothing: forEachChild stops at the first child for which it gets
        // a truthy value.
        node.forEachChild(visit);
      };
      visit(sourceFile);
      return writes;
    });
  } finally {
    compiler.close();
  }
}

/**
 * Looks at this one node only, since the walk comes to its children by itself. Most nodes write
 * nothing and give an empty list.
 */
function fieldsWritten(node: Node): string[] {
  if (isBinaryExpression(node))
    return ASSIGNMENT.test(node.operatorToken.getText()) ? fieldOf(node.left.getText()) : [];
  if (isDeleteExpression(node)) return fieldOf(node.expression.getText());
  // `!state.order` and `-total` are prefix expressions too, so the text has to show ++ or --.
  if (isPostfixUnaryExpression(node) || isPrefixUnaryExpression(node))
    return /^(?:\+\+|--)|(?:\+\+|--)$/.test(node.getText()) ? fieldOf(node.operand.getText()) : [];
  if (!isCallExpression(node)) return [];
  // These methods change the list itself. For `data.orders.unshift(bill)` the list is
  // `data.orders`; for `[...data.orders].sort(byTime)` it is the copy in brackets, which fieldOf
  // does not take for the bills.
  const [, list] = /^(.+)\.(?:push|pop|shift|unshift|splice|sort|reverse)$/.exec(node.expression.getText()) ?? [];
  // Only the bills are watched this closely: a push into another list of `state` does not count as
  // a write of its field.
  if (list) return fieldOf(list).filter(field => field === BILLS);
  if (node.expression.getText() !== 'Object.assign') return [];
  const [target, ...values] = node.arguments;
  // Each key is put behind the target and read like a plain path: `state.offlineMode` with `{
  // active: true }` gives `state.offlineMode.active`, thus `offlineMode.active`. Any other target
  // yields a path that fieldOf turns down.
  return values.flatMap(keysIn).flatMap(key => fieldOf(`${target!.getText()}.${key}`));
}

/** `offlineMode` is often taken out of `state` first, and so is the register data. */
function fieldOf(path: string): string[] {
  // Comes first because `state.posData.orders` is one step deeper than the pattern below allows.
  // An index at the end counts too, so replacing one bill in the list is a write to it.
  if (/\b(?:posData|data)!?\.orders!?(?:\[.*\])?$/.test(path)) return [BILLS];
  // The lookbehind wants a dot before a single name, so `state.order` gives `order` while a local
  // variable `order` gives nothing. `state.order.status` gives nothing either, as the path must
  // end with the field; only offlineMode is followed one step further.
  const [, field] = /^(?:state\.)?((?<=\.)\w+|offlineMode\.\w+)$/.exec(path.replaceAll('!', '')) ?? [];
  return field ? [field] : [];
}

/** Also those of a record that is assigned on a condition only. */
function keysIn(value: Node): string[] {
  // Returns without looking into the values, so `{ cache: { size: 1 } }` gives `cache` and not
  // `size`.
  if (isObjectLiteralExpression(value)) return value.properties.flatMap(keyOf);
  const keys: string[] = [];
  // Reaches the record inside `wanted && { order: null }` or before a `satisfies`. The `void`
  // matters: push returns the new length, and a truthy result would end forEachChild after the
  // first child with keys.
  value.forEachChild(child => void keys.push(...keysIn(child)));
  return keys;
}

/**
 * Spreads, methods and accessors give no key.
 */
function keyOf(property: ObjectLiteralElementLike): string[] {
  return isPropertyAssignment(property) || isShorthandPropertyAssignment(property) ? [property.name.getText()] : [];
}
