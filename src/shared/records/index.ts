export type * from './catalog';
export type * from './session';
export type * from './ticket';
export type * from './values';
