import { tr } from './language';

/** "admin_store" as people read it: "Admin Store", in the current language. */
export function titleCase(value: unknown): string {
  const words = String(value ?? '').replace(/_/g, ' ');
  return tr(words.replace(/\b\w/g, letter => letter.toUpperCase()));
}

/** How an order is served. Its record says "pickup" for what everybody at the register calls a take-away. */
export function channelName(channel: unknown): string {
  return titleCase(channel === 'pickup' ? 'take_away' : channel);
}

/** Proposes the last part of a web address from a name. */
export function landingSlug(value: unknown): string {
  return String(value ?? '')
    .normalize('NFKD')
    .replace(/[\u0300-\u036f]/g, '')
    .toLowerCase()
    .trim()
    .replace(/[\s_]+/g, '-')
    .replace(/[^a-z0-9-]/g, '')
    .replace(/-+/g, '-')
    .replace(/^-|-$/g, '')
    .slice(0, 80)
    .replace(/-$/, '');
}
