export { thermalPaperWidthOptions } from './paper-width';
export { pulseCashDrawer, renderCashierSettings } from './pending';
export { writePrintPopup } from './print-popup';
export {
  kitchenPrinterRoutes,
  physicalPrinterDevices,
  printerDevices,
  registerKitchenPrinter,
  registerReceiptPrinter,
} from './printer-lists';
export { bridgePrinterTarget, registerReceiptPrinters } from './printer-target';
