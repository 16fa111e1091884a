/*
 * Opens one document of ingredients, stored or new, in the shared document form. The reading comes
 * first: suppliers, the stored document and, for a new one, the documents already there. From
 * these come the read-only state and the body, whose place for the lines stays empty until `bind`
 * puts a line sheet there. From then on the sheet holds the lines, and checking and sending ask it
 * for them through `typedLines`. Removed lines, history and the CSV export come from the stored
 * document, not from what is typed.
 */
import { html, type Markup, raw } from '../../../shared/page/html';
import type { Supplier } from '../../../shared/records';
import type { ReplyTo, SentTo } from '../../../shared/requests/service';
import { downloadCsv } from '../../../shared/screen/csv';
import { choiceField, fieldIn, selectField, textArea, textField } from '../../../shared/screen/fields';
import { contactLine, historyMarkup, openDocumentForm } from '../../../shared/stock/document-form';
import { lineSheet, negativePrice, type StockLine } from '../../../shared/stock/line-sheet';
import {
  documentList,
  type ListedIngredientDocument,
  type Mode,
  readDocuments,
  reasonLabel,
  reasonsOf,
} from './ingredient-documents';
import { PATH, symbolOf, type Workspace } from './workspace';

export interface IngredientLine extends StockLine {
  /** 0 while none is chosen. */
  ingredient_id: number;
  /**
   * The names travel with the line, so a finished document keeps its wording and a draft can still
   * name an ingredient that has left the list.
   */
  ingredient_name?: string;
  unit_name?: string;
}

/**
 * A row of the list plus what only the opened document shows: its lines, the removed ones and who
 * did what when.
 */
export interface IngredientDocument extends ListedIngredientDocument {
  lines: IngredientLine[];
  /**
   * Shown folded under the lines; they never enter the sheet, so they are not sent back.
   */
  removed_lines?: IngredientLine[];
  create_time?: number;
  creator_name?: string;
  posted_time?: number;
  posted_by_name?: string;
  /**
   * Events that the document brings along; `historyOf` puts them after its own three steps.
   */
  source_history?: { occurred_at: number; operator_name?: string; name: string }[];
}

const TITLES: Record<Mode, string> = { in: 'Stock In', out: 'Stock Out', adjustment: 'Stock Profit/Loss' };

/** Opens a document of ingredients, or the form for a new one. */
export async function openDocument(workspace: Workspace, mode: Mode, id?: number): Promise<void> {
  const { page, ingredients } = workspace;
  const { tr, api, can, state } = page;
  // Taken before the first wait, so that the answer below can tell whether this opening still
  // counts.
  const isStillHere = page.noteOpening();
  // The three readings run side by side, and one failure rejects them all. The other documents are
  // read only for a new one, where their ids become `knownIds`; for a stored one that set is
  // empty.
  const [suppliers, stored, others] = await Promise.all([
    page.resource('suppliers', true),
    id
      ? api<ReplyTo<'GET /api/ingredient-workspace/documents/{id}'>>(`${PATH}/documents/${id}`).then(({ data }) => data)
      : null,
    id ? [] : readDocuments(workspace),
  ]);
  // Without this, a slow reply could put its form over what was opened in the meantime.
  if (!isStillHere()) return;
  // Only a draft that was not imported can be changed, and only with the right to update. A new
  // document has no `stored` and so is never read-only here; the list offers its button by the
  // right to create.
  const isReadOnly =
    !!stored && (!!stored.imported_history || stored.status !== 'draft' || !can('inventory', 'update'));
  // What is typed goes into them; the stored ones tell later whether somebody else has changed the draft.
  const lines = stored?.lines.map(line => ({ ...line })) ?? [emptyLine()];
  // A stand-by until `bind` has made the sheet. `check` and `fields` call it through this
  // variable, so they get the sheet's lines once it is replaced.
  let typedLines = () => lines;

  openDocumentForm({
    page,
    path: `${PATH}/documents`,
    listPath: documentList(state.storeId),
    document: stored,
    knownIds: new Set(others.map(document => document.id)),
    isReadOnly,
    title: tr(TITLES[mode]),
    body: documentBody(workspace, { mode, stored, suppliers, isReadOnly }),
    bind(form) {
      const sheet = lineSheet<IngredientLine>(form.querySelector<HTMLElement>('[data-lines]')!, {
        page,
        isReadOnly,
        // The index goes into the name of the select, which is how the change listener below finds
        // the line again.
        name: (line, index) => ingredientChoice(workspace, line, index, isReadOnly),
        // The unit kept in the line comes first; the list of ingredients is asked only when the
        // line has none.
        unit: line =>
          line.unit_name ||
          symbolOf(
            workspace,
            ingredients.find(row => row.id === line.ingredient_id),
          ),
        sums: isReadOnly ? stored : null,
        // Filters what the sheet holds now rather than the lines it began with, so that typed
        // amounts in the other rows survive. Taking out the last row is possible; `check` then
        // refuses the empty document.
        remove: index => sheet.show(sheet.lines().filter((_line, place) => place !== index)),
      });
      sheet.show(lines);
      // One listener on the form serves all rows, including those that are added or drawn again
      // later.
      form.addEventListener('change', ({ target }) => {
        const field = target as HTMLSelectElement;
        if (!field.matches('[name^="ingredient-"]')) return;
        const ingredient = ingredients.find(row => row.id === Number(field.value));
        const changed = sheet.lines();
        // "ingredient-2" splits into "ingredient" and "2", the third line. Its cost is replaced by
        // the ingredient's own, even if a price was typed. The blank choice finds no ingredient
        // and sets the id and the cost back to 0.
        Object.assign(changed[Number(field.name.split('-')[1])]!, {
          ingredient_id: ingredient?.id ?? 0,
          ingredient_name: ingredient?.name,
          unit_name: symbolOf(workspace, ingredient),
          unit_cost: Number(ingredient?.cost_per_unit ?? 0),
        });
        // The new unit and price show only once the rows are drawn again; the focus then goes back
        // to the select of the same name, for those who work by keyboard.
        sheet.show(changed);
        form.querySelector<HTMLElement>(`[name="${field.name}"]`)?.focus();
      });
      // A read-only document has no such button, hence the optional call.
      form
        .querySelector('[data-add-line]')
        ?.addEventListener('click', () => sheet.show([...sheet.lines(), emptyLine()]));
      typedLines = sheet.lines;
    },
    // Gives null when the lines will do, a message when there are none, or the offending field
    // with its message when a price is below 0.
    check() {
      const typed = typedLines();
      if (!typed.length) return tr('Add an ingredient row.');
      const field = negativePrice(typed);
      return field ? { field, message: tr('Enter {x} or more.').replace('{x}', '0') } : null;
    },
    // An adjustment has no supplier field, so the mode is tested before the field is looked up.
    // "Other / internal" has an empty value and is sent as null. The lines come from the sheet,
    // not from form fields.
    fields: (form): Omit<SentTo<'POST /api/ingredient-workspace/documents'>, 'status'> => ({
      store_id: state.storeId,
      ingredient_reason: fieldIn(form, 'ingredient_reason').value,
      document_time: page.epochFromStoreDateTime(fieldIn(form, 'document_time').value),
      supplier_id: (mode !== 'adjustment' && fieldIn(form, 'supplier_id').value) || null,
      notes: fieldIn(form, 'notes').value,
      lines: typedLines(),
    }),
    discard: { label: tr('Discard stock document'), question: tr('Discard this unsaved form?') },
    deleteQuestion: tr('Delete this draft?'),
    exportIt: () => exportDocument(workspace, stored!),
    written: workspace.written,
  });
}

/**
 * A function, not a shared constant: choosing an ingredient writes into the line object, and two
 * new rows must not be the same one.
 */
const emptyLine = (): IngredientLine => ({ ingredient_id: 0, quantity: 0, unit_cost: 0 });

interface Opened {
  mode: Mode;
  stored: IngredientDocument | null;
  suppliers: readonly Supplier[];
  isReadOnly: boolean;
}

/**
 * Builds the markup only. The `data-lines` and `data-add-line` marks are what `openDocument` looks
 * for when it binds the form, so they must stay in step with it.
 */
function documentBody({ page }: Workspace, { mode, stored, suppliers, isReadOnly }: Opened): Markup {
  const { tr, storeDateTimeInput } = page;
  const reasons = reasonsOf[mode].map(value => ({ value, label: tr(reasonLabel(value)) }));
  // A new document begins with the first reason of its mode, so a profit/loss document begins as
  // "loss".
  const reason = {
    name: 'ingredient_reason',
    label: tr('Type'),
    value: stored?.ingredient_reason ?? reasons[0]!.value,
  };
  const time = storeDateTimeInput(stored?.document_time ?? Date.now());
  // Built for all modes but placed only outside adjustments. A supplier without a code is labelled
  // by name alone, with no dangling dot.
  const supplier = selectField(
    { name: 'supplier_id', label: tr('Supplier Code/Name'), value: stored?.supplier_id },
    [
      { value: '', label: tr('Other / internal') },
      ...suppliers.map(({ id, name, code }) => ({
        value: id,
        label: [name, code].filter(Boolean).join(' · '),
        isName: true,
      })),
    ],
    stored?.supplier_name ?? undefined,
  );
  const contact = contactLine(stored ?? {});
  return html`<div class="document-head">
      ${raw(textField({ name: 'document_time', label: tr('Date and time'), value: time, required: true }, 'datetime-local'))}
      ${raw(mode === 'adjustment' ? choiceField(reason, reasons) : selectField(reason, reasons))}
      ${raw(mode !== 'adjustment' && supplier)}
    </div>
    ${raw(!!stored?.supplier_name && html`<p class="quiet" data-no-translate>${contact}</p>`)}
    <section class="document-lines"><h3>${tr('Item')}</h3><div data-lines></div>
      ${raw(!isReadOnly && html`<button type="button" class="button add" data-add-line>+ ${tr('Add')}</button>`)}</section>
    ${raw(removedLines(page, stored?.removed_lines))}
    ${raw(textArea({ name: 'notes', label: tr('Notes'), placeholder: tr('Please Enter Notes'), value: stored?.notes ?? '', isName: true, more: html`maxlength="1000"` }))}
    ${raw(stored && historyMarkup(page, historyOf(stored)))}`;
}

function ingredientChoice(
  { page, ingredients }: Workspace,
  { ingredient_id, ingredient_name }: IngredientLine,
  index: number,
  isReadOnly: boolean,
): Markup {
  const { tr } = page;
  const label = `${tr('Item')} ${index + 1}`;
  // A finished document says what things were called then.
  if (isReadOnly)
    return html`<span class="line-name" aria-label="${label}" data-no-translate>${ingredient_name}</span>`;
  // An ingredient that is no longer listed gets an option of its own. Without it the select would
  // fall back to the blank choice, and the draft would lose what it was written for. With id 0
  // nothing is lost, and the blank option stands.
  const isListed = ingredients.some(({ id }) => id === ingredient_id);
  const lost =
    !!ingredient_id && !isListed && html`<option value="${ingredient_id}" selected>${ingredient_name}</option>`;
  const choices = ingredients.map(
    ({ id, name, sku }) =>
      html`<option value="${id}"${id === ingredient_id && ' selected'}>${[name, sku].filter(Boolean).join(' · ')}</option>`,
  );
  return html`<span class="field"><select name="ingredient-${index}" required aria-label="${label}" data-no-translate><option value="">${tr('Items Code/Name')}</option>${raw(lost)}${raw(choices)}</select></span>`;
}

/**
 * Gives false when there are none, or when the document has no such field, so that no empty fold
 * appears.
 */
function removedLines(
  { tr, stockNumber, idr }: Workspace['page'],
  lines: readonly IngredientLine[] = [],
): Markup | false {
  const text = ({ ingredient_name, quantity, unit_name, total_amount }: IngredientLine) =>
    `${ingredient_name} · ${stockNumber(quantity)} ${unit_name ?? ''} · ${idr(total_amount)}`;
  return (
    lines.length > 0 &&
    html`<details><summary>${tr('Removed lines')} (${lines.length})</summary><ul class="document-history quiet" data-no-translate>${raw(lines.map(line => html`<li>${text(line)}</li>`))}</ul></details>`
  );
}

/**
 * Each entry is time, person and step. Steps that have not happened are passed on without a time,
 * in the fixed order made, finished, withdrawn, and then the events from `source_history`.
 */
function historyOf(stored: IngredientDocument): Parameters<typeof historyMarkup>[1] {
  const { create_time, creator_name, posted_time, posted_by_name, withdrawn_time, operator_name } = stored;
  return [
    [create_time, creator_name, 'Make'],
    [posted_time, posted_by_name, 'Finish'],
    [withdrawn_time, operator_name, 'Withdraw'],
    ...(stored.source_history ?? []).map(event => [event.occurred_at, event.operator_name, event.name] as const),
  ];
}

/**
 * Writes one row for each line and repeats the document's own values in it, so three lines give a
 * heading and three rows. The six values and the four after them must keep the order of the ten
 * headings.
 */
function exportDocument({ page }: Workspace, document: IngredientDocument): void {
  const { document_number, ingredient_reason, document_time, supplier_name, notes, lines } = document;
  const time = page.storeDateTimeInput(document_time);
  downloadCsv(`${document_number}.csv`, [
    ['No', 'Type', 'Date', 'Supplier', 'Ingredient', 'Unit', 'Qty', 'Unit price', 'Total price', 'Notes'],
    ...lines.map(line => [
      ...[document_number, reasonLabel(ingredient_reason), time, supplier_name, line.ingredient_name, line.unit_name],
      ...[line.quantity, line.unit_cost, line.total_amount, notes],
    ]),
  ]);
}
