/*
 * Builds a small HTML page for one printer and prints it from a pop-up window, for printers that
 * are reached through the operating system.
 */
import { html } from '../../shared/page/html';
import type { PrinterDevice } from '../../shared/records';
import { tr } from '../../shell/texts/language';
import { printFooterCss } from '../../shell/texts/print-footer';
import { writePrintPopup } from '../print-popup';
import { outletName } from './test-ticket';

const CLOSE_AFTER_MS = 800;

/** Prints a test page through the system's print dialog. Fails when the browser lets no window open. */
export function openTestPage(
  { name, paper_width }: PrinterDevice,
  windowName: string,
  heading: string,
  languages = '',
): void {
  const popup = window.open('', windowName, 'popup,width=420,height=640');
  // A browser that blocks the pop-up answers null, and the error tells the user what to allow.
  // Opening comes first, so no page is built in vain.
  if (!popup) throw new Error(tr('Allow pop-ups to test this printer through the operating system.'));
  // The page is as wide as the paper: '80' gives 80mm, while a missing, zero or non-numeric width
  // gives 58mm. The height is left to the content.
  const page = html`<!doctype html><html><head><meta charset="utf-8"><title>Kuvo POS printer test</title><style>
    @page { size: ${Number(paper_width) || 58}mm auto; margin: 4mm; }
    body { margin: 0; padding-bottom: ${printFooterCss()}; font: 12px Arial, "Microsoft YaHei", sans-serif; text-align: center; }
    h1 { font-size: 18px; }
    hr { border: 0; border-top: 1px dashed; }
  </style></head><body><h1>Kuvo POS</h1><p>${outletName()}</p><hr><p><strong>${heading}</strong></p><p>${name}</p><p>${languages}</p></body></html>`;
  writePrintPopup(popup, page, { closeAfter: CLOSE_AFTER_MS });
}
