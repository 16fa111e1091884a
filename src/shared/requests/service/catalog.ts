import type {
  Barcode,
  Combo,
  ComboItem,
  Epoch,
  Item,
  ItemFees,
  ItemLabel,
  ItemTopping,
  MenuAccess,
  ProductPicture,
  RecipeLine,
  SaleSchedule,
  ScheduleBody,
  ToppingLink,
  Variant,
  VariantBody,
  VariantVersion,
} from '../../records';
import type { RecordTypes } from './records';

/** A change of many items at once. */
export interface ItemBatch {
  item_ids: number[];
  action: 'category' | 'add_variant' | 'clear_variants' | 'delete';
  /** Of a change of the category: its id, or "none". */
  category_id?: string;
  /** That is added. */
  variant?: BatchVariant;
}

/** As its form has it: prices are texts, and may be empty. */
export interface BatchVariant {
  name: string;
  /** Follows each item's own code. */
  sku_suffix: string;
  price_delta: string;
  general_price?: string;
  member_price?: string;
  cost_price?: string;
  is_for_sale: boolean;
}

type Ordered = 'item' | 'combo' | 'topping' | 'variant' | 'category';

/** The ids in their new order, and in that as it was read: it is refused when there is a newer one. */
type NewOrder = { [Ids in `${Ordered}_ids` | `expected_${Ordered}_ids`]?: number[] } & {
  store_id: number;
  /** Whose variants these are. */
  item_id?: number;
  /** Below which these categories stand. */
  parent_category_id?: number | null;
};

export interface VariantNames {
  name: string;
  bilingual_name: string;
  group_name: string;
}

/** What can be changed of a variant, for one item or for all that share it. */
export interface NamedVariant extends Partial<Omit<VariantNames, 'group_name'>> {
  group_name?: string | null;
  /** The definition that a save or a deletion goes to. */
  shared_variant_id?: number | null;
  update_time?: Epoch;
  /** Goes back as it came: a change that rests on older ones is refused. */
  expected_versions?: VariantVersion[];
  items?: { item_id: number }[];
}

type SentVersions = Pick<NamedVariant, 'expected_versions'>;

/** A menu price from now on. Who may not change it alone has an admin's approval. */
interface SentPrice {
  sell_price: number;
  admin_approval_token?: string;
  /** The leave with which the ticket's line keeps it too. */
  order_price_token?: string;
}

export interface ComboDetails {
  items: ComboItem[];
  barcodes: Barcode[];
  fee_ids: number[];
}

/** A file goes as a form. */
interface SentPicture {
  image: File;
  /** Takes the place of the one before. */
  replace?: 'true';
}

/** Where the reply is but an object, pages only ask whether it was done. */
export interface CatalogRequests {
  // what belongs to an item
  'GET /api/items/{id}/recipe': { reply: { data: RecipeLine[] } };
  'PUT /api/items/{id}/recipe': { sent: { ingredients: RecipeLine[] }; reply: object };
  'GET /api/items/{id}/toppings': { reply: { data: ToppingLink[] } };
  'PUT /api/items/{id}/toppings': { sent: { toppings: ToppingLink[] }; reply: object };
  'GET /api/items/{id}/fees': { reply: { data: RecordTypes['fees'][] } };
  'PUT /api/items/{id}/fees': { sent: { fee_ids: number[] }; reply: object };
  'GET /api/items/{id}/schedules': { reply: { data: SaleSchedule[] } };
  'PUT /api/items/{id}/schedules': { sent: { schedules: ScheduleBody[] }; reply: object };
  'PUT /api/items/{id}/variants': {
    /** All of them; it is refused when others have changed any since. */
    sent: { variants: VariantBody[]; expected_ids: number[]; expected_versions: VariantVersion[] };
    /** In the order in which they were sent. */
    reply: { data: Variant[] };
  };
  /** What is left out stays. */
  'PUT /api/items/{id}/menu-access': { sent: MenuAccess; reply: object };

  // what belongs to a combo
  'GET /api/combos/{id}/items': { reply: { data: ComboItem[] } };
  'GET /api/combos/{id}/barcodes': { reply: { data: Barcode[] } };
  'GET /api/combos/{id}/fees': { reply: { data: RecordTypes['fees'][] } };
  'PUT /api/combos/{id}/fees': { sent: { fee_ids: number[] }; reply: object };

  // pictures of items and combos; `kind` is "item", "combo", "topping" or "ingredient"
  'GET /api/{type}/{id}/images': { reply: { data: ProductPicture[] } };
  'DELETE /api/{type}/{id}/images': { sent: { image_ids: number[] }; reply: object };
  'POST /api/media/{kind}/{id}': { sent: SentPicture; reply: { data: ProductPicture } };

  // the outlet's catalog
  'POST /api/items/batch': { sent: ItemBatch; reply: { message: string } };
  'POST /api/{type}/reorder': { sent: NewOrder; reply: object };
  'GET /api/item-labels': { query: 'store_id'; reply: { data: ItemLabel[] } };
  'POST /api/item-labels': {
    query: 'store_id';
    sent: { name: string; image?: File };
    reply: { data: ItemLabel };
  };

  // variants that several items share, and what can be changed of those of one item
  'POST /api/variants/definitions': {
    sent: VariantNames & { store_id: number };
    reply: { data: Pick<Variant, 'id' | 'name' | 'group_name'> };
  };
  'GET /api/variants/definitions/{id}': { reply: { data: NamedVariant } };
  'PATCH /api/variants/definitions/{id}': {
    sent: VariantNames & SentVersions & { store_id: number; expected_update_time?: Epoch };
    reply: object;
  };
  'DELETE /api/variants/definitions/{id}': {
    sent: SentVersions & { expected_update_time?: Epoch };
    reply: null;
  };
  'GET /api/variants/{id}/assignments': { reply: { data: NamedVariant } };
  'PUT /api/variants/{id}/assignments': {
    sent: VariantNames & SentVersions & { items: { item_id: number }[] };
    reply: object;
  };
  'DELETE /api/variants/{id}/assignments': { reply: null };

  // what registers read and change
  'GET /api/menu-access': {
    query: 'store_id' | 'channel' | 'sales_type_id' | 'member_id';
    /** The ids of the items that such a ticket may have. */
    reply: { data: number[] };
  };
  'GET /api/catalog/item-barcodes': {
    /** `pos_fees=1` and `pos_toppings=1` ask for the next two as well. */
    query: 'store_id' | 'pos_fees' | 'pos_toppings';
    reply: { data: Barcode[]; item_fees?: ItemFees; item_toppings?: ItemTopping[] };
  };
  'GET /api/catalog/item-fees': { query: 'store_id'; reply: ItemFees };
  'GET /api/catalog/item-toppings': { query: 'store_id'; reply: { data: ItemTopping[] } };
  'GET /api/catalog/combo-details': {
    /** At most 40 ids. */
    query: 'store_id' | 'ids';
    reply: { data: (ComboDetails & { id: number })[] };
  };
  'PATCH /api/pos/items/{id}/prices': {
    sent: SentPrice & { member_price?: number | null };
    reply: {
      data: Partial<Pick<Item, 'sell_price' | 'member_price' | 'effective_sell_price' | 'effective_member_price'>>;
    };
  };
  'PATCH /api/pos/combos/{id}/prices': {
    sent: SentPrice;
    reply: { data: Partial<Pick<Combo, 'sell_price' | 'member_price'>> };
  };
  'PUT /api/sale-quantity-limits/{type}/{id}': {
    /** None: as many as there are. */
    sent: { remaining: number | null };
    reply: object;
  };
}
