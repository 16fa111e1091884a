import { raster, render, url } from './table-qr-print';

const tableQrPrint = Object.freeze({ url, render, raster });
globalThis.KuvoTableQrPrint = tableQrPrint;

declare global {
  var KuvoTableQrPrint: typeof tableQrPrint | undefined;
}
