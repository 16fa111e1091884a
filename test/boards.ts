import type { Page } from 'playwright-core';

/** Presses an order's button until its work has gone on: one that has just come takes no press yet. */
export async function pressOnBoard(board: Page, order: string, text: string, presses = 1): Promise<void> {
  await board.waitForFunction(
    ({ order, text, presses }) => {
      const button = () => document.querySelector<HTMLElement>(`${order} .button`);
      if (button()?.textContent !== text) return true;
      for (let press = 0; press < presses; press++) button()!.click();
      return false;
    },
    { order, text, presses },
  );
}
