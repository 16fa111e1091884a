import { type Layer, openDialogLayer } from './layer';
import type { Services } from './services';

const stillHere = () => () => true;

/** What a page hands to a script: all of it, or all but some that have a stand-in. */
export type Lent<Page, Spare extends keyof Page> = Omit<Page, Spare> & Partial<Pick<Page, Spare>>;

interface Least {
  state: object;
  api: (url: string, options: never) => Promise<unknown>;
}

/**
 * A script of its own works with no more than what it was promised at first. This serves in place of what came later: a page
 * that can't tell is still here, and one without languages speaks English.
 */
export function standIns({ state, api }: Least) {
  return {
    notePage: stillHere,
    noteOpening: stillHere,
    noteDialog: stillHere,
    beginCacheGeneration: () => void Reflect.set(state, 'cache', {}),
    sendChange: api as Services['api'],
    tr: (text => String(text ?? '')) as Services['tr'],
    languageText: (texts => texts.en) as Services['languageText'],
    titleCase: (text => String(text ?? '')) as Services['titleCase'],
  };
}

/** Dialogs for a page that has none to lend. */
export function ownDialog(tr: Services['tr']): Pick<Services, 'modal' | 'closeModal'> {
  let layer: Layer | undefined;
  const closeModal = () => void layer?.close();
  return {
    closeModal,
    modal({ title, subtitle, body, footer, wide, onClose }) {
      closeModal();
      const options = { ...(subtitle && { subtitle }), ...(footer && { footer }), ...(onClose && { onClose }) };
      layer = openDialogLayer({ host: document.body, tr, title, body, wide: !!wide, ...options });
    },
  };
}
