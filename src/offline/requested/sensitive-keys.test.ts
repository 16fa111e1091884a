/*
 * Checks the name pattern from both sides: names it must catch, and lookalikes it must let
 * through.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { offlineCaptureSensitiveKey } from './sensitive-keys';

test('fields that could hold a credential are known by their names', () => {
  const sensitive = ['admin_approval_token', 'session', 'X-Auth-Token', 'pin_hash', 'posPin', 'otpCode', 'csrf'];
  // `session_id` is compared as `sessionid`, and `session` counts only as the whole name.
  const harmless = ['session_id', 'pinned', 'spinach', 'tokens_used', 'option', 'otp_sent'];
  for (const key of sensitive) assert.ok(offlineCaptureSensitiveKey(key), key);
  for (const key of harmless) assert.ok(!offlineCaptureSensitiveKey(key), key);
});
