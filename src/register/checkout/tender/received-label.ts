/** What the money that the guest hands over is called. Only in English are "Receipts" more than the printed ones. */
export function receivedLabel(tr: (text: string) => string): string {
  return tr(document.documentElement.lang === 'en' ? 'Receipts' : 'Amount received');
}
