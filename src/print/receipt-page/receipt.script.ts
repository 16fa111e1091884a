import { startReceiptPage } from './receipt-page';

if (!globalThis.NalvoPrintRenderer) throw new Error('The shared print renderer did not load.');
startReceiptPage();
