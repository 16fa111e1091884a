export { thermalPaperWidthOptions } from './paper-width';
export { bridgePrinterTarget, registerReceiptPrinters, renderCashierSettings } from './pending';
export { kitchenPrinterRoutes, physicalPrinterDevices, printerDevices, registerKitchenPrinter } from './printer-lists';
