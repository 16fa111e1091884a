import type { BookkeepingEntry, Epoch, PaymentMethod } from '../records';

/** When its money moved. What the register books is dated noon of a day, but went through the drawer as it was booked. */
export function bookedTime({ source, create_time, occurred_at }: BookkeepingEntry): Epoch {
  return Number((source === 'pos' && create_time) || occurred_at || create_time || 0);
}

/** How it was paid. The register itself only notes the method's key. */
export function bookedMethod(
  { payment_method_type, payment_method, payment_method_key: key }: BookkeepingEntry,
  methods: readonly Pick<PaymentMethod, 'key' | 'type'>[] = [],
): string {
  const known = key && methods.find(method => method.key === key)?.type;
  return (payment_method_type || payment_method || known || key || 'cash').toLowerCase();
}
