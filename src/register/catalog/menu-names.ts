import { state } from '../../shell/state';
import { afterPosPaint } from './after-paint';
import type { GridData } from './catalog-index';

let told: { items: unknown; combos: unknown; scope: string } | undefined;

/** The on-screen keyboard offers the names of the menu; a large one is gone through after the paint. */
export function tellMenuLanguage({ items, combos }: GridData): void {
  const scope = `${state.storeId}:${state.boot?.user.id}`;
  if (told?.items === items && told.combos === combos && told.scope === scope) return;
  told = { items, combos, scope };
  afterPosPaint(() => {
    if (told?.items === items && told.combos === combos)
      globalThis.NalvoPosMenuLanguage?.setCatalog({ items, combos }, scope);
  });
}
