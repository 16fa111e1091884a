/*
 * Gathers the picture gallery, the item's controls and the cost field in one frozen object and
 * puts it on `globalThis`, where code that does not import these modules can reach it.
 */
import { costMarkup, mountCostControls } from './item-cost';
import { collectControls, mountControls, namesMarkup, saleMarkup, skuMarkup, taxMarkup } from './item-editor-controls';
import { pictureWords } from './item-media-texts';
import { cleanup, deleted, markup, mount, snapshot, uploaded } from './item-picture-gallery';

const itemPictures = Object.freeze({
  copy: pictureWords,
  markup,
  mount,
  snapshot,
  uploaded,
  deleted,
  cleanup,
  namesMarkup,
  costMarkup,
  mountCostControls,
  saleMarkup,
  taxMarkup,
  skuMarkup,
  mountControls,
  collectControls,
});
globalThis.NalvoItemPictures = itemPictures;

declare global {
  var NalvoItemPictures: typeof itemPictures | undefined;
}
