import type { BusinessType } from '../../shared/records';

/** In the order in which people choose; labels in English, as the dictionaries know them. */
export const BUSINESS_TYPES: readonly (readonly [value: BusinessType, label: string])[] = [
  ['fnb', 'Food & Beverage'],
  ['retail', 'Retail'],
  ['services', 'General Services'],
  ['beauty_wellness', 'Beauty & Wellness'],
  ['healthcare', 'Healthcare'],
  ['professional_services', 'Professional Services'],
  ['education', 'Education'],
  ['entertainment', 'Entertainment & Recreation'],
  ['hospitality', 'Hospitality'],
  ['other', 'Other'],
];
