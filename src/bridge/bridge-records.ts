export type * from './records/app';
export type * from './records/customer-display';
export type * from './records/hardware';
export type * from './records/local-register';
export type * from './records/nearby-registers';
export type * from './records/saved-work';
