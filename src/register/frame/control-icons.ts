/*
 * Turns a name used on the register's screens into icon markup. A name is looked up in a fixed
 * table of lucide shapes, and a value without an entry there gets the catalog's grid. The markup
 * for a shape is built at its first use and kept for the life of the page, so later calls return
 * the stored one.
 */
import {
  Armchair,
  ArrowLeftRight,
  BadgePercent,
  Ban,
  Banknote,
  Bell,
  BookOpen,
  BookUser,
  CalendarDays,
  ChartColumn,
  CircleStar,
  ClipboardList,
  Clock,
  CreditCard,
  Ellipsis,
  FingerprintPattern,
  Gift,
  HandCoins,
  type IconNode,
  IdCard,
  IdCardLanyard,
  Inbox,
  LayoutGrid,
  Leaf,
  Mail,
  Maximize,
  Megaphone,
  MessageCircle,
  Minimize,
  Motorbike,
  NotebookPen,
  NotepadText,
  PackageCheck,
  Pause,
  Pencil,
  Percent,
  Plus,
  Printer,
  QrCode,
  ReceiptText,
  RefreshCw,
  ScanBarcode,
  Search,
  ShoppingBag,
  SquareSplitHorizontal,
  StickyNote,
  Store,
  Tag,
  TicketCheck,
  TicketPercent,
  Trash2,
  Undo2,
  Usb,
  UserRound,
  UserRoundPlus,
  UserRoundStar,
  UsersRound,
  Wallet,
  WalletCards,
} from 'lucide';
import type { Markup } from '../../shared/page/html';
import { icon } from '../../shared/page/icon';

/**
 * Several names may share a shape: `catalog` and `tables` are both the grid, `print` and
 * `print-tasks` both the printer. Such names also share one stored markup, so they can't be told
 * apart by what they return.
 */
const SHAPES: Record<string, IconNode> = {
  // the register's views
  catalog: LayoutGrid,
  tables: LayoutGrid,
  messages: MessageCircle,
  orders: ClipboardList,
  reports: ChartColumn,
  shift: Clock,
  reservations: CalendarDays,
  'sold-out': Ban,
  'print-tasks': Printer,
  seasonal: Leaf,
  bookkeeping: NotebookPen,
  attendance: FingerprintPattern,

  // what a control does
  search: Search,
  plus: Plus,
  edit: Pencil,
  delete: Trash2,
  split: SquareSplitHorizontal,
  hold: Pause,
  print: Printer,
  note: StickyNote,
  memo: NotepadText,
  drawer: Inbox,
  menu: BookOpen,
  refresh: RefreshCw,
  email: Mail,
  notifications: Bell,
  fullscreen: Maximize,
  'fullscreen-exit': Minimize,
  barcode: ScanBarcode,
  usb: Usb,
  more: Ellipsis,

  // how an order is served, and who takes part
  store: Store,
  table: Armchair,
  delivery: Motorbike,
  pickup: ShoppingBag,
  'pickup-order': PackageCheck,
  person: UserRound,
  member: UserRoundPlus,
  guests: UsersRound,
  cashier: IdCardLanyard,

  // paying
  pay: Wallet,
  cash: Banknote,
  card: CreditCard,
  'member-card': IdCard,
  transfer: ArrowLeftRight,
  qris: QrCode,
  wallet: WalletCards,
  credit: BookUser,
  points: CircleStar,
  free: Gift,
  refund: Undo2,

  // what changes the amount
  fee: ReceiptText,
  tip: HandCoins,
  discount: BadgePercent,
  'discount-all': Percent,
  'partial-discount': Tag,
  'member-price': UserRoundStar,
  promo: Megaphone,
  coupon: TicketPercent,
  voucher: TicketCheck,
};

/**
 * Keyed by shape and not by name, which keeps the map no larger than the set of shapes above,
 * however many unknown names are asked for.
 */
const drawn = new Map<IconNode, Markup>();

/** An icon of the register's own set; the catalog's for a name that isn't in it. */
export function controlIcon(name: unknown): Markup {
  // Names like 'constructor' exist on every plain object through its prototype; without
  // `Object.hasOwn` the lookup would hand a function to `icon`. A number, `undefined` or '' also
  // fails the chain and ends at `LayoutGrid`.
  const shape = (typeof name === 'string' && Object.hasOwn(SHAPES, name) && SHAPES[name]) || LayoutGrid;
  let markup = drawn.get(shape);
  if (!markup) {
    markup = icon(shape, 'icon control-icon');
    drawn.set(shape, markup);
  }
  return markup;
}
