/** A yes or no, as the service sends it: some records carry 1 and 0. */
export type Flag = boolean | 0 | 1;

/** Epoch milliseconds. */
export type Epoch = number;

/** 0 is Sunday, 6 is Saturday. */
export type Weekday = 0 | 1 | 2 | 3 | 4 | 5 | 6;

export type Channel = 'dine_in' | 'pickup' | 'delivery';

export type Calculation = 'percentage' | 'fixed';

export type BusinessType =
  | 'fnb'
  | 'retail'
  | 'services'
  | 'beauty_wellness'
  | 'healthcare'
  | 'professional_services'
  | 'education'
  | 'entertainment'
  | 'hospitality'
  | 'other';
