import type { Builder } from './builder';

/** The price of one combo as chosen, before any gift. */
export function comboPrice({ options, model, priceOverride }: Builder): number {
  if (priceOverride !== undefined) return priceOverride;
  return options.priceForSelection?.(model.payload()) ?? (options.basePrice ?? 0) + model.delta();
}
