import { open } from './item-stock-batch';

const itemStockBatch = { open };
globalThis.NalvoItemStockBatch = itemStockBatch;

declare global {
  /** Changes the stock settings of many goods from a workbook. */
  var NalvoItemStockBatch: typeof itemStockBatch | undefined;
}
