/*
 * Runs the approval dialog against a fake page whose `api` keeps the settings in memory. One test
 * changes them behind an open dialog, the other withdraws the wish to open while the settings are
 * being read.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import { draw, type Markup } from '../../shared/page/html';
import { openApprovalSettings } from './approval-settings';

usePage('<div id="modal-root"></div>');

test('two managers who accept other types of orders keep both', async () => {
  let stored: Record<string, boolean> = { pickup: true };
  const page = {
    storeId: 7,
    toast: () => undefined,
    closeModal: () => undefined,
    modal: ({ body }: { body: Markup }) => draw(document.getElementById('modal-root')!, body),
    // A call with a body replaces `stored`; each call answers with a copy, so the dialog can't see
    // later changes through a shared object.
    api: async (_url: string, options?: { body?: string }) => {
      if (options?.body) stored = JSON.parse(options.body).value;
      return { data: { ...stored } };
    },
  };
  await openApprovalSettings(page as never);
  // Plays the second manager, after the dialog has done its first read.
  stored['dine_in'] = true;
  const form = document.querySelector<HTMLFormElement>('#approval-settings')!;
  const delivery = form.querySelector<HTMLInputElement>('[name="delivery"]')!;
  delivery.click();
  delivery.dispatchEvent(new Event('change', { bubbles: true }));
  form.dispatchEvent(new Event('submit', { cancelable: true }));
  // Submitting returns before the save has ended.
  await new Promise(done => setTimeout(done, 10));
  assert.deepEqual(stored, { pickup: true, dine_in: true, delivery: true });
});

test('don’t open over what somebody has begun on a slow line', async () => {
  const opened: unknown[] = [];
  const modal = (dialog: unknown) => opened.push(dialog);
  const page = { storeId: 7, modal, api: async () => ({ data: {} }), noteOpening: () => () => false };
  await openApprovalSettings(page as never);
  assert.deepEqual(opened, []);
});
