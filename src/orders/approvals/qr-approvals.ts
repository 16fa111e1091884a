import { type InboxOptions, inboxOf } from './inbox-options';
import { QrInbox } from './qr-inbox';

/** A page has one inbox of customers' orders at a time. */
let active: QrInbox | null = null;

/** Shows the customers' orders that wait for a cashier, in place of the inbox that was there before. */
export function mount(options: InboxOptions): QrInbox {
  const openFolds = active?.storeId === options.storeId ? active.openFolds() : [];
  active?.destroy();
  const inbox = new QrInbox(inboxOf(options), openFolds, () => {
    if (active === inbox) active = null;
  });
  active = inbox;
  void inbox.refresh();
  return inbox;
}

/** Reads the orders of an outlet again, where they are shown. */
export function refresh(storeId: number): Promise<void> | undefined {
  return active?.storeId === storeId ? active.refresh() : undefined;
}
