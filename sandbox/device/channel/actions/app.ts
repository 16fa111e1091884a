/** What the app says about itself and the tablet. */
export const app = {
  getCapabilities: () => ({
    bridgeVersion: 1,
    posCloudRead: false,
    posCloudFinanceRead: false,
    androidApi: 33,
    androidVersion: '13',
    manufacturer: 'Sandbox',
    brand: 'Sandbox',
    model: 'Tablet 10',
    device: 'tablet10',
    localIp: '192.168.1.20',
    screenWidthPx: 1280,
    screenHeightPx: 800,
    densityDpi: 160,
    proxyServer: '',
  }),
};
