export { thermalPaperWidthOptions } from './paper-width';
export {
  bridgePrinterTarget,
  pulseCashDrawer,
  refreshNativeBarcodeScannerStatus,
  registerReceiptPrinters,
  renderCashierSettings,
  scanBarcodeWithCamera,
} from './pending';
export { kitchenPrinterRoutes, physicalPrinterDevices, printerDevices, registerKitchenPrinter } from './printer-lists';
