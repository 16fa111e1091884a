/** Whether the page runs inside the Android register app. */
export function isAndroidHost(page: Document = document): boolean {
  return (
    '__POSNativeBridge' in globalThis ||
    !!globalThis.POSBridge?.isAvailable ||
    page.documentElement.getAttribute('data-pos-bridge-host') === 'android'
  );
}

/** Whether people type on this device's screen. */
export function hasTouchKeyboard(): boolean {
  return (
    /Android|\b(Kuvo|Nalvo)POSBridge\//i.test(navigator.userAgent) ||
    (navigator.maxTouchPoints > 0 && matchMedia('(any-pointer: coarse)').matches)
  );
}
