export { openCashDrawer, pulseCashDrawer, shouldOpenPaymentDrawer } from './cash-drawer';
export { keepCashierProfile, withUnsavedSettings } from './cashier-profile';
export {
  addCashierHardwareLog,
  receiveBarcodeScannerStatus,
  receiveNativeBarcode,
  refreshNativeBarcodeScannerStatus,
  scanBarcodeWithCamera,
} from './pending';
export { writePrintPopup } from './print-popup';
export { registerKitchenPrinter, registerReceiptPrinter, registerReceiptPrinters } from './printer-bindings';
export { kitchenPrinterRoutes, physicalPrinterDevices, printerDevices } from './printer-records';
export { bridgePrinterTarget } from './printer-targets';
export { updateBluetoothPrinterState } from './printers/bluetooth-printer-state';
export { printersTab } from './printers/printers-tab';
export { showNearbyRegisters } from './settings/network/nearby-registers-tab';
export { sharedPrintPreviewData, updateSharedPrintPreview } from './settings/print-preview-sample';
export { renderCashierSettings } from './settings/register-settings';
export { commitCashierSettings, saveCashierSettings } from './settings-autosave';
export { thermalPaperWidthOptions } from './thermal-paper-widths';
