import { notBuilt } from '../../shared/not-built';

/** The editor of vouchers. */
export const openOwnEditor = notBuilt<[type: string, id: number | null]>('Records cannot be changed yet.');
