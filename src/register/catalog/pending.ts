/** Downloads the catalog's pictures again when the service has others. */
export async function checkNativeImageManifest(_force = false): Promise<void> {}

/** Updates the register's data, as the button of its rail does. */
export async function refreshCashierData(): Promise<void> {}
