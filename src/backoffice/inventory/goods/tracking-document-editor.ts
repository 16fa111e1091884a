/*
 * Reads what the form for a stock document needs, opens the form and turns its fields back into a
 * request. Reading comes first and yields one object, which the body, the line sheet, the picker
 * and the checks share. The reason of the document decides how quantities are shown, whether they
 * may be negative and how they are sent. Once the form is bound, the line sheet holds the current
 * lines, and checking, sending and exporting read them from there.
 */
import { Pencil } from 'lucide';
import { html, type Markup, raw } from '../../../shared/page/html';
import { icon } from '../../../shared/page/icon';
import type { Supplier } from '../../../shared/records';
import type { ReplyTo, SentTo } from '../../../shared/requests/service';
import { downloadCsv } from '../../../shared/screen/csv';
import { choiceField, fieldIn, selectField, textArea, textField } from '../../../shared/screen/fields';
import { contactLine, historyMarkup, openDocumentForm } from '../../../shared/stock/document-form';
import { lineSheet, negativePrice } from '../../../shared/stock/line-sheet';
import type { DocumentsPage } from '../../framework/stock-workspaces';
import {
  choicesOf,
  type GoodsCatalog,
  type GoodsDocument,
  type GoodsLine,
  isLost,
  keyOf,
  lineFrom,
  type MovementType,
  missingReason,
  offeredReasons,
  PATH,
  readCatalog,
  reasonLabel,
  supplierLabel,
  TITLES,
} from './goods-records';
import { openStockItemPicker } from './stock-item-picker';
import { goodsList, readGoodsDocuments } from './tracking-document-list';
import type { PresetItem } from './tracking-documents';

/** All that a document's form needs. */
export interface OpenedGoods extends GoodsCatalog {
  type: MovementType;
  /**
   * Null while the document is new.
   */
  stored: GoodsDocument | null;
  suppliers: Supplier[];
  /** Documents that were there before a new one. */
  knownIds: Set<number>;
}

export async function readOpened(page: DocumentsPage, type: MovementType, id: number | null): Promise<OpenedGoods> {
  // The four reads run side by side, and if one fails the whole opening fails. The list of other
  // documents is read only for a new one; for a stored one knownIds stays empty.
  const [catalog, suppliers, stored, others] = await Promise.all([
    readCatalog(page),
    page.resource('suppliers', true),
    id ? page.api<ReplyTo<'GET /api/item-stock/documents/{id}'>>(`${PATH}/${id}`).then(({ data }) => data) : null,
    id ? [] : readGoodsDocuments(page, type),
  ]);
  const knownIds = new Set(others.map(document => document.id));
  // The type of the stored document wins over the one asked for.
  return { ...catalog, type: stored?.movement_type ?? type, stored, suppliers, knownIds };
}

interface Opening {
  preset: PresetItem | null;
  forceReadonly: boolean;
  written: (message?: string) => Promise<void>;
}

/** Opens a document of goods, or the form for a new one. */
export function openGoodsDocument(
  page: DocumentsPage,
  opened: OpenedGoods,
  { preset, forceReadonly, written }: Opening,
): void {
  const { tr, can, state } = page;
  const { type, stored, suppliers } = opened;
  // A stored document without a reason gets the one its type stands for; a new one starts with the
  // first on offer.
  const reason = stored ? stored.stock_reason || missingReason[type] : offeredReasons[type][0]!;
  // The update right matters for stored documents only; a new one can be filled in without it.
  // Once a document is no longer a draft, it can't be edited here.
  const isReadOnly = forceReadonly || (!!stored && (stored.status !== 'draft' || !can('inventory', 'update')));
  // Copies the lines, so that the stored document keeps its own quantities.
  const lines = (stored?.lines ?? []).map(line => ({ ...line, quantity: shownQuantity(line, reason) }));
  const added = preset && presetLine(opened, preset);
  // A preset item that already has a line adds no second one, and the line keeps its quantity.
  if (added && !lines.some(line => keyOf(line) === keyOf(added))) lines.push(added);
  // Until bind has run there is no sheet, so the prepared lines stand in for it.
  let typedLines = () => lines;

  openDocumentForm({
    page,
    path: PATH,
    listPath: goodsList(state.storeId, type),
    document: stored,
    knownIds: opened.knownIds,
    isReadOnly,
    title: tr(TITLES[type]),
    body: documentBody(page, opened, reason),
    alwaysOn: '[data-choose]',
    bind(form) {
      const sheet = lineSheet<GoodsLine>(form.querySelector<HTMLElement>('[data-lines]')!, {
        page,
        isReadOnly,
        mayBeNegative: reason === 'adjustment',
        name: (line, index) => lineName(page, opened, line, index),
        unit: ({ stock_unit, unit_name }) => stock_unit || unit_name || 'pcs',
        // The library offers no such item that could be unticked.
        ...(lines.some(line => isLost(opened, line)) && {
          // Goes by place in the sheet. It uses the sheet it is an option of, which works because
          // it runs on a later click, when the constant has been set.
          remove: (index: number) => sheet.show(sheet.lines().filter((_line, place) => place !== index)),
        }),
      });
      sheet.show(lines);
      // This function, and show in the picker's apply, are passed on without their object, so
      // neither may depend on "this".
      typedLines = sheet.lines;
      // The picker gets the lines as they are at the click, with the quantities typed so far, and
      // puts its result straight into the sheet.
      form
        .querySelector('[data-choose]')!
        .addEventListener('click', () =>
          openStockItemPicker(page, opened, { lines: sheet.lines(), isReadOnly, apply: sheet.show }),
        );
      bindSupplier(form, suppliers);
      const notes = fieldIn(form, 'notes');
      const count = () => {
        form.querySelector('[data-count]')!.textContent = `${notes.value.length} / 250`;
      };
      notes.addEventListener('input', count);
      // Fills the counter once for notes that are already there, as no input event has come yet.
      count();
    },
    check(form, isFinished) {
      const typed = typedLines();
      const field = negativePrice(typed);
      if (field) return { field, message: tr('Enter {x} or more.').replace('{x}', '0') };
      // Only undefined is an error here. An empty field, or a form without a supplier field, gives
      // null and passes.
      if (supplierIn(form, opened) === undefined)
        return { field: 'supplier', message: tr('Choose a supplier from the list or leave the field empty.') };
      // A draft may be saved without lines, but not finished.
      return isFinished && !typed.length ? tr('Choose items before finishing.') : null;
    },
    fields: (form): Omit<SentTo<'POST /api/item-stock/documents'>, 'status'> => {
      // Counts and corrections show their reason as plain text, so the form has no such field and
      // the reason from the opening is used.
      const stock_reason = reasonIn(form) ?? reason;
      return {
        store_id: state.storeId,
        movement_type: type,
        stock_reason,
        supplier_id: supplierIn(form, opened) ?? null,
        document_time: page.epochFromStoreDateTime(fieldIn(form, 'document_time').value),
        notes: fieldIn(form, 'notes').value,
        reference: stored?.reference ?? '',
        lines: typedLines().map(line => sentLine(line, stock_reason)),
      };
    },
    discard: { label: tr('Discard document'), question: tr('Discard this unsaved document?') },
    deleteQuestion: tr('Delete this stock draft?'),
    // Needs a stored document, since number, time and supplier come from it, while the lines are
    // the ones now in the sheet.
    exportIt: () => exportDocument(page, stored!, reason, typedLines()),
    written,
  });
}

/** Stored quantities may carry a sign. Only a correction means it. */
function shownQuantity({ quantity, counted_quantity }: GoodsLine, reason: string): number {
  // A count shows what was counted, not the difference: counted 7 with a quantity of -3 shows 7. A
  // loss of -3 shows 3, a correction of -3 stays -3.
  if (reason === 'count') return Number(counted_quantity ?? 0);
  return reason === 'adjustment' ? Number(quantity) : Math.abs(Number(quantity));
}

function sentLine({ item_id, option_id, variant_id, quantity, unit_cost }: GoodsLine, reason: string): GoodsLine {
  // The sheet has one quantity for each line, whatever the reason. For a count it goes out as
  // counted_quantity, with quantity 0: a typed 7 is sent as 0 and 7. For other reasons it is sent
  // as typed.
  const isCount = reason === 'count';
  return {
    item_id,
    option_id: option_id ?? null,
    variant_id: variant_id ?? null,
    enable_tracking: true,
    quantity: isCount ? 0 : quantity,
    counted_quantity: isCount ? quantity : null,
    unit_cost,
  };
}

function presetLine({ items }: OpenedGoods, preset: PresetItem): GoodsLine | null {
  // A preset is either a bare item id or an object that may also name an option or variant.
  const wanted = typeof preset === 'object' ? preset : { item_id: Number(preset) };
  const item = items.find(({ id }) => id === Number(wanted.item_id));
  // The ids are tested for being set before they are compared. Otherwise a choice without a
  // variant would match a preset without one, as null equals null. If no choice matches, the line
  // is for the item itself.
  const choice =
    item &&
    choicesOf(item).find(
      ({ option_id, variant_id }) =>
        (option_id && option_id === wanted.option_id) || (variant_id && variant_id === wanted.variant_id),
    );
  return item ? lineFrom(item, choice ?? null) : null;
}

function documentBody(page: DocumentsPage, { type, stored, suppliers }: OpenedGoods, reason: string): Markup {
  const { tr, storeDateTimeInput } = page;
  const choices = offeredReasons[type].map(value => ({ value, label: tr(reasonLabel(value)) }));
  const field = { name: 'stock_reason', label: tr('Type'), value: reason };
  // Set for these two reasons only, and undefined for the others, which get a field to choose
  // with.
  const fixed = { count: 'Counted inventory', adjustment: 'Stock adjustment' }[reason];
  const withSupplier = type === 'in' || type === 'out';
  // Incoming and outgoing goods get a select. The rest choose between profit and loss, where
  // anything but profit counts as loss.
  const type_ = fixed
    ? html`<p class="labelled-field"><span>${tr('Type')}</span><strong>${tr(fixed)}</strong></p>`
    : withSupplier
      ? selectField(field, choices)
      : choiceField({ ...field, value: reason === 'profit' ? 'profit' : 'loss' }, choices);
  // A supplier that is no longer in the list is shown by the name kept in the document.
  const own = suppliers.find(({ id }) => id === stored?.supplier_id);
  const supplier = textField({
    name: 'supplier',
    label: tr('Supplier Code/Name'),
    placeholder: tr('Supplier Code/Name'),
    isName: true,
    value: own ? supplierLabel(own) : (stored?.supplier_name ?? ''),
    more: html`list="stock-suppliers" autocomplete="off"`,
  });
  const choose = tr('Choose stock items');
  // The attributes data-choose, data-lines, data-count and data-contact are looked up by the
  // listeners, so they must change together. A new document starts with the present time.
  return html`<div class="document-head">
      ${raw(textField({ name: 'document_time', label: tr('Date and time'), value: storeDateTimeInput(stored?.document_time ?? Date.now()), required: true }, 'datetime-local'))}
      ${raw(type_)}
      ${raw(withSupplier && supplier)}
    </div>
    ${raw(withSupplier && html`<datalist id="stock-suppliers">${raw(suppliers.map(row => html`<option value="${supplierLabel(row)}"></option>`))}</datalist><p class="quiet" data-contact data-no-translate>${contactLine(stored ?? {})}</p>`)}
    <section class="document-lines">
      <header class="ratio-head"><h3>${tr('Item')}</h3><button type="button" class="button icon-only" data-choose aria-label="${choose}" title="${choose}">${raw(icon(Pencil))}</button></header>
      <div data-lines></div>
    </section>
    ${raw(textArea({ name: 'notes', label: tr('Memo'), placeholder: tr('Please Enter Notes'), value: stored?.notes ?? '', isName: true, more: html`maxlength="250"` }))}
    <p class="quiet memo-count" data-count data-no-translate></p>
    ${raw(stored && historyMarkup(page, historyOf(stored)))}`;
}

function historyOf(stored: GoodsDocument): Parameters<typeof historyMarkup>[1] {
  const { create_time, creator_name, posted_time, poster_name, withdrawn_time, operator_name } = stored;
  // Without a poster's name, the creator is named for finishing too.
  return [
    [create_time, creator_name, 'Make'],
    [posted_time, poster_name || creator_name, 'Finish'],
    [withdrawn_time, operator_name, 'Withdraw'],
  ];
}

function lineName({ tr }: DocumentsPage, opened: OpenedGoods, line: GoodsLine, index: number): Markup {
  // The name kept in the line comes first, so a document stays readable after its item has left
  // the catalog.
  const name = line.item_name || opened.items.find(({ id }) => id === line.item_id)?.name || tr('Unavailable item');
  // The mark for a lost item appears in drafts only, where the line can still be changed.
  const lost =
    opened.stored?.status === 'draft' && isLost(opened, line) && html`<small>${tr('Unavailable item')}</small>`;
  return html`<span class="line-name" aria-label="${tr('Item')} ${index + 1}" data-no-translate>${name}${raw(!!line.choice_name && html`<small>${line.choice_name}</small>`)}${raw(lost)}</span>`;
}

function reasonIn(form: HTMLFormElement): string | undefined {
  // The named control can be one field or a group of radio buttons; both have a value. Undefined
  // means there is no such control.
  return (form.elements.namedItem('stock_reason') as { value?: string } | null)?.value;
}

function bindSupplier(form: HTMLFormElement, suppliers: readonly Supplier[]): void {
  // Counts and corrections have no supplier field, hence the optional call. The contact line is
  // filled on an exact label and emptied while the text matches none.
  form.querySelector('[name="supplier"]')?.addEventListener('input', ({ target }) => {
    const found = suppliers.find(row => supplierLabel(row) === (target as HTMLInputElement).value);
    const { name, phone, email } = found ?? {};
    form.querySelector('[data-contact]')!.textContent = contactLine({
      supplier_name: name ?? null,
      supplier_phone: phone ?? null,
      supplier_email: email ?? null,
    });
  });
}

/** Null for none, and nothing for one that isn't known. Two may have the same label: the stored one stays. */
function supplierIn(form: HTMLFormElement, { stored, suppliers }: OpenedGoods): number | null | undefined {
  const field = form.elements.namedItem('supplier') as HTMLInputElement | null;
  const typed = field?.value.trim();
  if (!field || !typed) return null;
  // An untouched field returns the stored id without a search. A search would take the first of
  // two equal labels, and would find nothing for a supplier that has left the list.
  if (stored?.supplier_id && field.value === field.defaultValue) return stored.supplier_id;
  const isTyped = (text: string) => text.toLocaleLowerCase() === typed.toLocaleLowerCase();
  // Case and outer spaces don't matter. A full label goes before a bare name, and undefined is
  // left for text that fits neither.
  return (suppliers.find(row => isTyped(supplierLabel(row))) ?? suppliers.find(({ name }) => isTyped(name)))?.id;
}

function exportDocument(
  { storeDateTimeInput }: DocumentsPage,
  document: GoodsDocument,
  reason: string,
  lines: readonly GoodsLine[],
): void {
  const { document_number, document_time, supplier_name, notes } = document;
  const time = storeDateTimeInput(document_time);
  // The cells follow the order of the headings. The document's own values are repeated in each
  // row, so a document without lines gives the headings alone.
  downloadCsv(`${document_number}.csv`, [
    [
      ...['No', 'Type', 'Date', 'Supplier', 'Item', 'Variant / option', 'Unit', 'Qty', 'Unit price', 'Total price'],
      'Memo',
    ],
    ...lines.map(line => [
      ...[document_number, reasonLabel(reason), time, supplier_name, line.item_name, line.choice_name, line.stock_unit],
      ...[line.quantity, line.unit_cost, line.total_amount, notes],
    ]),
  ]);
}
