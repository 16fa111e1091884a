let available = true;

/** As the pages last saw it: the app's process can't read their cookies. */
export function networkAvailable(): boolean {
  return available;
}

export function setNetwork(isAvailable: boolean): void {
  available = isAvailable;
}
