import type { SentRecord } from '../../framework';
import type { Item, Option, OptionBody, VariantBody, VariantVersion } from '../catalog-records';
import type { ItemDraft } from './item-draft';
import type { ItemLists } from './item-lists';

/** An item while its dialog is open. */
export interface ItemEdit extends SentRecord {
  readonly record: Partial<Item>;
  /** The outlet that it belongs to. */
  readonly storeId: number | null;
  /** What the service has of the item's relations. It moves on with every part that is saved. */
  baseline: ItemDraft;
  /** By their ids. */
  options: Map<number, OpenOption>;
  variants: VariantVersion[];
  readonly lists: ItemLists;
  readonly pictureIds: Set<number>;
  /** New, and off sale until all that belongs to it is saved: nobody can buy half an item. */
  isHeld: boolean;
  /** Something was sent, and not all that belongs to the item is known to be saved. */
  isHalfSaved: boolean;
  /** The last request of a part, while no answer to it has come. */
  lost: {
    options?: LostOption | true;
    variants?: LostVariants;
    picture?: File;
  };
}

/** An option that the service has. */
export interface OpenOption {
  /** As it was when it was last read or saved. */
  stored: Option;
  /** What the form said of it then, and each time it was sent since. */
  readings: OptionBody[];
}

/** An option that may have been made. */
export interface LostOption {
  row: HTMLElement;
  body: OptionBody;
  text: string;
}

export interface LostVariants {
  rows: HTMLElement[];
  records: VariantBody[];
  controls: string;
}
