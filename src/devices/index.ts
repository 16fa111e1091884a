export { openCashDrawer, shouldOpenPaymentDrawer } from './cash-drawer';
export { thermalPaperWidthOptions } from './paper-width';
export {
  addCashierHardwareLog,
  pulseCashDrawer,
  receiveBarcodeScannerStatus,
  receiveNativeBarcode,
  refreshNativeBarcodeScannerStatus,
  renderCashierSettings,
  scanBarcodeWithCamera,
  updateBluetoothPrinterState,
} from './pending';
export { writePrintPopup } from './print-popup';
export {
  kitchenPrinterRoutes,
  physicalPrinterDevices,
  printerDevices,
  registerKitchenPrinter,
  registerReceiptPrinter,
} from './printer-lists';
export { bridgePrinterTarget, registerReceiptPrinters } from './printer-target';
