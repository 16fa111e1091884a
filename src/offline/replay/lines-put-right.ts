import type { OrderPayloadLine } from '../../shared/records';
import type { Failure } from './change-life';

/*
 * What somebody has put right in dishes that the service refused. They go out with that from then on, though the device keeps them
 * as they were saved.
 */

/** Entries that were refused because an admin's approval of a price had ended before they got to the service. */
const wanting = new Set<string>();
/** New approvals, by the one that ended. */
const renewed = new Map<string, string>();

export function noteApprovalOf(entryId: string, { code = '' }: Partial<Failure>): void {
  if (code.startsWith('ADMIN_APPROVAL')) wanting.add(entryId);
  else wanting.delete(entryId);
}

export function wantsApproval(entryId: string): boolean {
  return wanting.has(entryId);
}

export function renewApproval(ended: string, token: string): void {
  renewed.set(ended, token);
}

/** What was served, but is no longer on the menu, and as what it is sold. */
const instead = new Map<string, OrderPayloadLine>();

export function sellInstead(gone: OrderPayloadLine, line: OrderPayloadLine): void {
  instead.set(JSON.stringify(gone), line);
}

/** Until they have gone out, only this page knows of it. */
export function hasLinesPutRight(): boolean {
  return renewed.size > 0 || instead.size > 0;
}

/** A saved order or addition as it goes to the service. */
export function withLinesPutRight<Body extends object>(body: Body): Body {
  const { lines } = body as { lines?: OrderPayloadLine[] };
  if (!hasLinesPutRight() || !lines) return body;
  return { ...body, lines: lines.map(line => withNewApproval(instead.get(JSON.stringify(line)) ?? line)) };
}

function withNewApproval(line: OrderPayloadLine): OrderPayloadLine {
  const token = renewed.get(line.price_approval_token ?? '');
  return token ? { ...line, price_approval_token: token } : line;
}
