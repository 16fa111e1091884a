import { notBuilt } from '../../shared/not-built';

export const openCatalogImport = notBuilt<[resource: string]>('Spreadsheets cannot be imported yet.');
/** The editors of tables and outlets. */
export const openOwnEditor = notBuilt<[type: string, id: number | null]>('Records cannot be changed yet.');

/** Shows the guides to every screen, and which help a person wants. */
export const openHelpCenter = notBuilt('The help center cannot be opened yet.');

/** Keeps an open explanation beside its control. */
export function positionHelpPopover(): void {}

/** Explains a control; `force` also to those who want no help. Nothing is explained yet. */
export function showHelpPopover(_control: HTMLElement, _force = false): void {}
