export { openCashDrawer } from './cash-drawer';
export { thermalPaperWidthOptions } from './paper-width';
export { bridgePrinterTarget, pulseCashDrawer, registerReceiptPrinters, renderCashierSettings } from './pending';
export {
  kitchenPrinterRoutes,
  physicalPrinterDevices,
  printerDevices,
  registerKitchenPrinter,
  registerReceiptPrinter,
} from './printer-lists';
export { cashierPosSystemTime } from './system-time';
