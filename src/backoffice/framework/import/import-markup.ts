/*
 * Builds the HTML of the import dialog as markup: the guide and file form, the buttons, and the
 * boxes that report a check or an import. Nothing here sends a request or keeps state; each
 * function draws from the target or job it is handed. The form starts with its progress block
 * hidden and its result box empty, and the buttons for later steps start hidden, so the code that
 * runs the dialog has to fill and reveal them. It finds them by the data-import, data-progress and
 * class hooks written here, which must therefore keep their names.
 */
import { FileSpreadsheet } from 'lucide';
import { html, type Markup, raw } from '../../../shared/page/html';
import { icon } from '../../../shared/page/icon';
import type {
  ImportIssue,
  ImportJob,
  ImportSummary,
  ImportWorksheet,
} from '../../../shared/requests/service/migration/workbooks';
import { currentStore } from '../../../shell/current-outlet';
import { tr, trAbout } from '../../../shell/texts/language';
import { number } from '../../../shell/texts/money-text';

/** What an import reads: one menu, or a whole business. */
export interface ImportTarget {
  /** Where its requests go. */
  base: string;
  /** One menu only. */
  scoped: boolean;
  /** The menu's name, as the service and the workbook say it. */
  menuLabel: string;
  /**
   * May be empty: the guide then says "all" instead of a count. In a scoped import, one sheet that
   * is not allowed is enough to disable validation.
   */
  sheets: readonly ImportWorksheet[];
}

/**
 * Goes into the file input's accept attribute, by extension and by media type. That narrows the
 * picker but does not check what is in the file.
 */
const WORKBOOKS = '.xlsx,application/vnd.openxmlformats-officedocument.spreadsheetml.sheet';
/**
 * The most issues drawn for one job. The heading still gives the full count, and the Excel report
 * is linked beside the list.
 */
const LISTED = 50;

/** How an import is done at the left, and the file at the right. */
export function importBody(target: ImportTarget): Markup {
  return html`<div class="import">${raw(guide(target))}${raw(fileForm(target))}</div>`;
}

function guide({ base, scoped, menuLabel, sheets }: ImportTarget): Markup {
  const label = tr(menuLabel);
  // The sheet's name and description are translated for display, and a sheet that is not allowed
  // is still listed, with a lock.
  const chips = sheets.map(
    ({ name, allowed, description }) =>
      html`<li${!allowed && ' class=locked'} title="${tr(description)}">${allowed ? '✓' : '🔒'} ${tr(name)}</li>`,
  );
  const steps = [
    'Keep sheet names and headers unchanged.',
    'Fill in your records. Existing records are matched automatically.',
    'Validate first. No data changes during the dry run.',
    'Review the exact plan, then choose Import now.',
  ];
  return html`<section class="import-guide">
    <small class="import-kicker">${tr(scoped ? 'Kuvo POS EXCEL IMPORT' : 'Kuvo POS MIGRATION')}</small>
    <h3>${scoped ? trAbout(label, '{x} template') : tr('One workbook for your setup')}</h3>
    <p>${
      scoped
        ? trAbout(label, 'This workbook contains {x} only. Other worksheets are not accepted here.')
        : tr(
            'Import outlet details, staff and roles, catalog and inventory setup, tables and schedules, members and cards, promotions and coupons, business settings, display profiles, reservations, and bookkeeping.',
          )
    }</p>
    <a class="button" href="${base}/template" download>↓ ${scoped ? trAbout(label, 'Download {x} template') : tr('Download complete template')}</a>
    <ol>${raw(steps.map(step => html`<li>${tr(step)}</li>`))}</ol>
    <details><summary>${tr('Included worksheets')} (${sheets.length || tr('all')})</summary><ul class="import-sheets">${raw(chips)}</ul></details>
    <aside class="note"><strong>${tr(scoped ? 'Only this menu is changed' : 'Historical data is protected')}</strong>
      <p>${tr(
        scoped
          ? 'Referenced categories, items and units must already exist. Store details, staff and other menus are not imported here.'
          : 'Sales, payments, audit logs, settlements, password hashes, sessions, and old stock movements are not imported as editable data.',
      )}</p></aside>
  </section>`;
}

/**
 * The input with the store's name is disabled and has no name attribute, so it is shown but not
 * part of the form's data. The required worksheet is printed as the untranslated menuLabel,
 * because the sheet in the workbook has to carry exactly that name, while the heading above it
 * uses the translation.
 */
function fileForm({ scoped, menuLabel }: ImportTarget): Markup {
  return html`<form id="catalog-import" class="form" novalidate>
    ${raw(
      scoped &&
        html`<p class="import-menu"><strong>${trAbout(tr(menuLabel), 'Importing: {x}')}</strong>
        <small>${tr('Required worksheet')}: <b data-no-translate>${menuLabel}</b></small></p>`,
    )}
    <label class="labelled-field"><span>${tr('Destination store')}</span><span class="field"><input value="${currentStore()?.name ?? tr('No store selected')}" disabled data-no-translate></span></label>
    <label class="labelled-field import-file"><span class="required">${tr('Excel workbook (.xlsx)')}</span>
      <span class="field">${raw(icon(FileSpreadsheet))}<b data-import-name></b><span class="button">${tr('Choose')}</span>
        <input type="file" name="file" accept="${WORKBOOKS}" required></span>
      <small>${tr(
        scoped
          ? 'Up to 100 MB and 50,000 data rows. Large files upload from disk and may take several minutes to validate.'
          : 'Up to 100 MB and 100,000 data rows. Large files upload from disk and may take several minutes to validate.',
      )}</small></label>
    <div class="import-progress" hidden><strong data-progress-label></strong><b data-progress-percent data-no-translate></b><i><i></i></i><small data-progress-note></small></div>
    <div class="import-result" role="status"></div>
  </form>`;
}

/**
 * These stand apart from the form and are all of type button, so pressing one does not submit
 * anything by itself. The value of data-import names the step that the dialog's code has to carry
 * out.
 */
export function importButtons({ scoped, sheets }: ImportTarget): Markup {
  // With one sheet allowed and another not, a scoped import is locked, while an import of the
  // whole business stays open and just marks the sheet in its guide. Without a current store both
  // are locked.
  const isLocked = !currentStore() || (scoped && sheets.some(({ allowed }) => !allowed));
  return html`<button type="button" class="button" data-import="cancel">${tr('Cancel')}</button>
    <button type="button" class="button" data-import="reset" hidden>${tr('Choose another file')}</button>
    <button type="button" class="button primary" data-import="validate"${isLocked && ' disabled'}>${tr('Validate workbook')}</button>
    <button type="button" class="button primary" data-import="commit" hidden>${tr('Import now')}</button>`;
}

/** A box that says how it went, and what comes of it. */
export function outcome(tone: 'good' | 'bad', title: string, text: string, more?: Markup | Markup[]): Markup {
  // Title and text are shown as given, so callers translate them first. What comes in `more` is
  // passed through raw and must already be finished markup, one piece or a list.
  return html`<section class="import-outcome ${tone}"><strong>${title}</strong><p>${text}</p>${raw(more)}</section>`;
}

/** How many records of each kind are made, changed and linked. */
export function importSummary(summary: ImportSummary = {}): Markup {
  // Missing counts read as 0, and a kind whose three counts add up to 0 gets no row. So { 'Menu
  // items': { created: 2 }, Units: {} } yields a single line: 2 new, 0 updated, 0 linked.
  const rows = Object.entries(summary).flatMap(([label, { created = 0, updated = 0, linked = 0 }]) =>
    created + updated + linked > 0
      ? [
          html`<li><strong>${tr(label)}</strong><span>${created} ${tr('new')} · ${updated} ${tr('updated')} · ${linked} ${tr('linked')}</span></li>`,
        ]
      : [],
  );
  return html`<ul class="import-summary">${raw(rows)}</ul>`;
}

/**
 * Draws whatever it is given without a limit; a caller that wants a shorter list cuts it first, as
 * corrections does. No issues give an empty list element.
 */
export function issueList(issues: readonly ImportIssue[] = []): Markup {
  // The column is named only when the issue has one, since a problem may concern a whole row.
  const rows = issues.map(
    ({ sheet, row, column, message }) =>
      html`<li><strong>${tr(sheet)} · ${tr('row')} ${row}${!!column && ` · ${tr(column)}`}</strong><span>${tr(message)}</span></li>`,
  );
  return html`<ul class="import-issues">${raw(rows)}</ul>`;
}

export function errorReport(base: string, { id }: ImportJob): Markup {
  // The id becomes one segment of the path, so a slash or question mark in it has to be encoded.
  // Job 7 under /api/menu-import/items leads to /api/menu-import/items/7/errors.xlsx.
  return html`<a class="button" href="${base}/${encodeURIComponent(id)}/errors.xlsx" download>↓ ${tr('Download Excel error report')}</a>`;
}

/** What has to be mended in the workbook. */
export function corrections(base: string, job: ImportJob): Markup {
  // The service may send fewer errors than it counted, so its own count wins and the length of the
  // list is just the fallback. The default can use `errors` because that name is bound first. With
  // 60 errors sent and a count of 120, the title says 120 and 50 are listed.
  const { errors = [], error_count = errors.length } = job;
  return outcome(
    'bad',
    `${number(error_count)} ${tr('validation issue(s)')}`,
    tr('No data changed. Download the full Excel error report, correct the source workbook, and upload it again.'),
    [errorReport(base, job), issueList(errors.slice(0, LISTED))],
  );
}

/** The workbook fits another menu: its importer can take the file over. */
export function mismatch(
  { base, menuLabel }: ImportTarget,
  job: ImportJob,
  target: string,
  maySwitch: boolean,
): Markup {
  // Call this only for a job that has workbook_mismatch: the exclamation mark silences the type
  // check, and without the field this line throws.
  const { found_sheets, expected_sheet } = job.workbook_mismatch!;
  // The replacements are functions because a plain replacement string gives patterns such as $& a
  // special meaning. Sheet names come from the user's file and may contain a dollar sign.
  const contents = tr('The file contains: {found}. This import requires: {expected}.')
    .replace('{found}', () => found_sheets.join(', '))
    .replace('{expected}', () => expected_sheet);
  // An empty target gives the general title. The switch button names the target too, so maySwitch
  // should be true only together with a target.
  return html`<section class="import-outcome bad">
    <strong>${target ? trAbout(target, 'This file is for {x}') : tr('This workbook does not match this menu')}</strong>
    <p data-no-translate>${contents}</p>
    <p>${tr('No data changed. You can keep this file and validate it in the matching menu, or use this menu’s template.')}</p>
    <div class="import-ways">
      ${raw(maySwitch && html`<button type="button" class="button primary" data-import="switch">${trAbout(target, 'Open {x} import')}</button>`)}
      <a class="button" href="${base}/template" download>${trAbout(tr(menuLabel), 'Download {x} template')}</a>
    </div>
    <details><summary>${tr('Workbook details')}</summary>${raw(errorReport(base, job))}</details>
  </section>`;
}
