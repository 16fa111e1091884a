/** Every page says where it stands, also when it has nothing to ask. */
export interface MessageToApp {
  page: string;
  networkAvailable: boolean;
  /** A request of the bridge, as text. */
  text?: string | undefined;
}

export type MessageFromApp = { text: string } | { reload: true };

/** The pages that the app shows, by the port to each; the newest one is last. */
const pages = new Map<MessagePort, string>();

export const isRegister = (page: string): boolean => ['/', '/index.html'].includes(page);
export const isCustomerDisplay = (page: string): boolean => page.startsWith('/customer-display/');

export function remember(port: MessagePort, page: string): void {
  pages.delete(port);
  pages.set(port, page);
}

/** Tells pages of something that happened on the device. */
export function sendEvent(event: string, payload: object, to = isRegister): void {
  const text = JSON.stringify({ v: 1, event, payload });
  for (const [port, page] of pages) if (to(page)) send(port, { text });
}

export function reloadRegister(): void {
  for (const [port, page] of pages) if (isRegister(page)) send(port, { reload: true });
}

export function send(port: MessagePort, message: MessageFromApp): void {
  port.postMessage(message);
}
