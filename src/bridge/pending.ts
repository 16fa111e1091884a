/** Has the app look for a newer version of itself; false when it can't. */
export async function checkApkForDataRefresh(): Promise<boolean> {
  return false;
}
