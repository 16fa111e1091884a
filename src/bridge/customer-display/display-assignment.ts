/** Which screen of this device serves which purpose, for one outlet. */
export interface DisplayAssignment {
  /**
   * Empty when nothing was chosen or the stored word is unknown.
   */
  purpose: DisplayPurpose | '';
  /** The `key` of a screen description. */
  screen_key: string;
  /** Epoch milliseconds; 0 when never saved. */
  saved_at: number;
}

export type DisplayPurpose = 'customer_review' | 'public_library';

export const CONFIG_PREFIX = 'nalvo.pos-display.v1.';

export function configKey(storeKey: string | number): string {
  return CONFIG_PREFIX + encodedStoreKey(storeKey);
}

/**
 * Makes the key fit for storage keys and channel names: `a b` becomes `a%20b`, and an empty key or
 * 0 becomes `default`.
 */
export function encodedStoreKey(storeKey: string | number): string {
  return encodeURIComponent(String(storeKey || 'default'));
}

/**
 * Accepts anything, null included, and fills each missing or unusable field with an empty text or
 * 0.
 */
export function normalizeConfig(value: unknown): DisplayAssignment {
  const { purpose, screen_key, saved_at } = (value ?? {}) as Partial<Record<keyof DisplayAssignment, unknown>>;
  return {
    purpose: purpose === 'customer_review' || purpose === 'public_library' ? purpose : '',
    screen_key: String(screen_key ?? ''),
    saved_at: Number(saved_at) || 0,
  };
}

export function loadConfig(storage: Storage, storeKey: string | number): DisplayAssignment {
  try {
    // Nothing stored reads as an empty assignment, and so does broken text, by way of the catch.
    return normalizeConfig(JSON.parse(storage.getItem(configKey(storeKey)) ?? '{}'));
  } catch {
    return normalizeConfig({});
  }
}

export function saveConfig(
  storage: Storage,
  storeKey: string | number,
  config: Partial<DisplayAssignment>,
): DisplayAssignment {
  // The present time wins over a `saved_at` in `config`. Fields left out become empty; they are
  // not filled from the earlier assignment.
  const saved = normalizeConfig({ ...config, saved_at: Date.now() });
  storage.setItem(configKey(storeKey), JSON.stringify(saved));
  return saved;
}
