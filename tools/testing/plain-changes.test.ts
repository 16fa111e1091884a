/*
 * Checks `plainChanges` on one-line sources written to a temporary file. The rules it compares
 * with are the project's own, read by a relative path, so the test must run from the project's
 * root.
 */
import assert from 'node:assert/strict';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { it } from 'node:test';
import { plainChanges } from './plain-changes';

it('finds a change that may wait on a tablet and is sent without a name', () => {
  // True means the call is reported. A mark inside a conditional spread doesn't excuse it, since
  // it may be absent. In the two-call case the order's address has no method, and the next call's
  // method mustn't count for it.
  const cases: Record<string, boolean> = {
    "api('/api/register-shifts', { method: 'POST', body });": true,
    "const options = { method: 'PATCH', body }; api<Reply>(`/api/orders/${order.id}/lines`, options);": true,
    "const url = `/api/pos/${type}/${id}/prices`; api(url, { method: 'PATCH', body });": true,
    "api(`/api/orders/${id}`, { method: 'PATCH', ...(saved && { offlineReplay: true }) });": true,
    "context.api('/api/bookkeeping/entries', { method: 'POST', body });": true,
    "api(`/api/orders/${id}`, { method: 'PATCH', noLiveWriteQueue: true });": false,
    "api(`/api/orders/${id}`, { timeoutMs: 5000 }); api('/api/vouchers', { method: 'POST' });": false,
    "sendChange('/api/register-shifts', { method: 'POST', body });": false,
  };
  const folder = mkdtempSync(join(tmpdir(), 'plain-changes-'));
  try {
    const file = join(folder, 'case.ts');
    // The source doubles as the failure message, which shows which case broke.
    for (const [source, isPlain] of Object.entries(cases)) {
      writeFileSync(file, source);
      assert.equal(plainChanges([file]).length > 0, isPlain, source);
    }
  } finally {
    rmSync(folder, { recursive: true });
  }
});
