/** What the money that the guest hands over is called. In other languages "Receipts" are only the printed ones. */
export function receivedLabel(tr: (text: string) => string): string {
  return tr(/^(id|zh)/.test(document.documentElement.lang) ? 'Amount received' : 'Receipts');
}
