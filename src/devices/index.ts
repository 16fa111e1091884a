export { thermalPaperWidthOptions } from './paper-width';
export { bridgePrinterTarget, pulseCashDrawer, registerReceiptPrinters, renderCashierSettings } from './pending';
export { kitchenPrinterRoutes, physicalPrinterDevices, printerDevices, registerKitchenPrinter } from './printer-lists';
