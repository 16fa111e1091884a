export type * from './app';
export type * from './customer-display';
export type * from './hardware';
export type * from './local-register';
export type * from './nearby-registers';
export type * from './permissions';
export type * from './saved-work';
