/** Whether the page runs inside the Android register app. */
export function androidPosHost(): boolean {
  return (
    document.documentElement.getAttribute('data-pos-bridge-host') === 'android' ||
    '__POSNativeBridge' in globalThis ||
    !!globalThis.POSBridge?.isAvailable ||
    /(Kuvo|Nalvo)POSBridge\//i.test(navigator.userAgent)
  );
}
