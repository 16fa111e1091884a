export type * from './print-model';
export type * from './receipt-data';
