import { notBuilt } from '../../shared/not-built';

export const openCatalogImport = notBuilt<[resource: string]>('Spreadsheets cannot be imported yet.');
/** The editor of vouchers. */
export const openOwnEditor = notBuilt<[type: string, id: number | null]>('Records cannot be changed yet.');
