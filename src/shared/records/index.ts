export type * from './catalog';
export type * from './order';
export type * from './payment';
export type * from './register-profile';
export type * from './session';
export type * from './ticket';
export type * from './values';
