/** By which number a register with a database of its own calls an order that it makes, for good. */
export function localOrderNumber(clientId: string): string {
  return `OFF-${clientId.replaceAll('-', '').slice(0, 12).toUpperCase()}`;
}
