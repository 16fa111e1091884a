/** What the money that the guest hands over is called. The Indonesian "Receipts" are only the printed ones. */
export function receivedLabel(tr: (text: string) => string): string {
  return tr(document.documentElement.lang === 'id' ? 'Amount received' : 'Receipts');
}
