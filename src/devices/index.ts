export { openCashDrawer, shouldOpenPaymentDrawer } from './cash-drawer';
export { keepCashierProfile, withUnsavedSettings } from './cashier-profile';
export { thermalPaperWidthOptions } from './paper-width';
export {
  addCashierHardwareLog,
  pulseCashDrawer,
  receiveBarcodeScannerStatus,
  receiveNativeBarcode,
  refreshNativeBarcodeScannerStatus,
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
export { renderCashierSettings } from './settings/register-settings';
export { commitCashierSettings, saveCashierSettings } from './settings-autosave';
