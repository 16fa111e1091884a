import type { Page } from 'playwright-core';

/**
 * From the next page on, what the register hands over to be printed counts as printed. To draw it takes longer than all
 * else that follows an order: this is for flows that ask what is printed, and how often, but not how it looks.
 */
export function printAtOnce(device: Page): Promise<unknown> {
  return device.addInitScript(() => {
    const printToken = new URLSearchParams(location.search).get('printToken');
    if (location.pathname !== '/receipt.html' || !printToken) return;
    stop();
    parent.postMessage({ printToken, error: null }, location.origin);
  });
}
