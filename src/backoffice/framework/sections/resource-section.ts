/*
 * Draws the sections that aren't the catalog: head, tabs, insights and a searchable list of one
 * kind of record. The open tab gives the type, and the type decides which reader, which table and
 * which right apply. Rows are read first, then the frame is drawn, and only then is the list put
 * into the empty part of that frame.
 */
import { draw, html, type Markup, raw } from '../../../shared/page/html';
import type { RecordType } from '../../../shared/requests/service/records';
import { listScreen } from '../../../shared/screen/list-screen';
import { $ } from '../../../shell/dom';
import { notePage } from '../../../shell/late-replies';
import { can } from '../../../shell/permissions';
import { resource } from '../../../shell/request/request-cache';
import { resourceName } from '../../../shell/texts/business-texts';
import { tr, trAbout } from '../../../shell/texts/language';
import { number } from '../../../shell/texts/money-text';
import { providerUserList, userList } from '../account-lists';
import { type ListedRow, listOf, recordSearch } from '../lists/resource-lists';
import { resourceInsights, resourceTable } from '../lists/resource-table';
import { pageHead, signed } from '../page-helpers';
import { openTab, type Section, sectionTabs } from './sections';

type TabbedSection = Exclude<Section, 'catalog'>;

/**
 * Typed by section, so that a new one can't be added without its head.
 */
const HEADS: Record<TabbedSection, readonly [eyebrow: string, title: string, subtitle: string]> = {
  customers: ['Loyalty', 'Customers & growth', 'Keep regulars close with points and timely offers.'],
  team: ['Organisation', 'Team & stores', 'The right access for every person and location.'],
};

/** Lists whose names the rows of a tab show, to those who may read them. */
const NAMES: Partial<Record<string, string>> = { members: 'member-levels', vouchers: 'items', shifts: 'users' };

export const renderCustomers = (force = false): Promise<void> => renderResourceSection('customers', force);

/** A section's records of one kind, which its tabs choose. */
export async function renderResourceSection(section: TabbedSection, force = false): Promise<void> {
  // Noted before the first wait, so that a reply that comes after the user has moved on draws
  // nothing.
  const isHere = notePage();
  const type = openTab(section);
  const names = NAMES[type];
  // Only the rows are taken from the answers; the names are waited for so that they have been read
  // before the table is drawn. Without the right to them they are skipped, and the list is still
  // shown. If either read fails, the whole call does.
  const [rows] = await Promise.all([rowsOf(type, force), names && can(listOf(names)!.right) && rowsOf(names, force)]);
  if (!isHere()) return;

  const host = $('#main-content')!;
  const [eyebrow, title, subtitle] = HEADS[section];
  draw(
    host,
    html`${raw(pageHead(eyebrow, title, subtitle, addButton(type)))}
      ${raw(tabRow(section, type))}
      ${raw(resourceInsights(type, rows))}
      <section data-records></section>`,
  );
  // Its host is part of the markup just drawn, so it can't be made earlier.
  listScreen<ListedRow>({
    tr,
    host: $('[data-records]', host)!,
    inCard: true,
    searchLabel: tr(`Search ${type}`),
    ...recordSearch(rows),
    // Tells how many records there are in all, whatever the search leaves.
    count: (_shown, all) => `${number(all)} ${tr('records')}`,
    table: resourceTable(type)!,
  }).show(rows);
}

/**
 * The open tab alone gets the active class and aria-pressed; the data attributes tell a press
 * which section and tab it is for.
 */
export function tabRow(section: TabbedSection, open: string): Markup {
  const buttons = sectionTabs(section).map(
    ({ key, label }) =>
      html`<button type="button" data-section-tab="${section}" data-tab="${key}"${raw(key === open && html` class="active" aria-pressed="true"`)}>${tr(label)}</button>`,
  );
  return html`<div class="tabs section-tabs">${raw(buttons)}</div>`;
}

/**
 * Both kinds of users have readers of their own. Any other type goes to the common one, where the
 * cast checks nothing at run time, so a new tab needs a key that is a record type.
 */
function rowsOf(type: string, force: boolean): Promise<ListedRow[]> {
  if (type === 'users') return userList(force);
  if (type === 'provider-users') return providerUserList(force);
  return resource(type as RecordType, force);
}

function addButton(type: string): Markup | undefined {
  // Without the right to create, the head gets no button at all.
  if (!can(listOf(type)!.right, 'create')) return undefined;
  const label = trAbout(() => tr(resourceName(type)), 'Add {x}');
  return html`<button type="button" class="button primary with-sign" data-new-resource="${type}">${raw(signed('＋', label))}</button>`;
}
