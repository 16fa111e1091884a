/** Downloads the catalog's pictures again when the service has others. */
export async function checkNativeImageManifest(_force = false): Promise<void> {}

/** Whether the catalog that is loaded can be shown again without asking. */
export function canOpenLoadedPosCatalog(): boolean {
  return false;
}

/** Whether the view on screen can be drawn again from what it was drawn from. */
export function canReusePosViewData(): boolean {
  return false;
}
