export { openCashDrawer } from './cash-drawer';
export { thermalPaperWidthOptions } from './paper-width';
export {
  bridgePrinterTarget,
  pulseCashDrawer,
  receiveBarcodeScannerStatus,
  receiveNativeBarcode,
  refreshNativeBarcodeScannerStatus,
  registerReceiptPrinters,
  renderCashierSettings,
  scanBarcodeWithCamera,
  updateBluetoothPrinterState,
} from './pending';
export {
  kitchenPrinterRoutes,
  physicalPrinterDevices,
  printerDevices,
  registerKitchenPrinter,
  registerReceiptPrinter,
} from './printer-lists';
export { cashierPosSystemTime } from './system-time';
