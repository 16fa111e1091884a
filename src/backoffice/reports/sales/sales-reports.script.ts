/*
 * Puts the titles and the renderer on the global object, typed for other scripts.
 */
import { titles } from './sales-kinds';
import { render } from './sales-reports';

const salesReports = { titles, render };
globalThis.NalvoSalesReports = salesReports;

declare global {
  var NalvoSalesReports: typeof salesReports | undefined;
}
