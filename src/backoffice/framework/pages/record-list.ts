/*
 * Draws a page around the records of one type. The records are awaited first; then the head, the
 * insights and an empty section are drawn, and the list screen fills that section and handles the
 * search. Suppliers differ from the other types: they get no insights, and with the inventory
 * right they get a download link that follows the search.
 */
import { draw, html, type Markup, raw } from '../../../shared/page/html';
import type { RecordType } from '../../../shared/requests/service/records';
import { listScreen } from '../../../shared/screen/list-screen';
import { $ } from '../../../shell/dom';
import { notePage } from '../../../shell/late-replies';
import { can } from '../../../shell/permissions';
import { resource } from '../../../shell/request/request-cache';
import { state } from '../../../shell/state';
import { language, tr } from '../../../shell/texts/language';
import { number } from '../../../shell/texts/money-text';
import { type ListedRow, listOf, recordSearch } from '../lists/resource-lists';
import { resourceInsights, resourceTable } from '../lists/resource-table';
import { signed } from '../page-helpers';
import { headWithOutlet, type PageTexts } from './page-head';

/** A page that lists the records of one kind, with a search. */
export async function renderClassicResource(texts: PageTexts, type: string, force: boolean): Promise<void> {
  const isHere = notePage();
  // Remembered before the waits, so the export address names the outlet that was open when the
  // page was asked for.
  const { storeId } = state;
  // Members are shown and changed with the names of their levels, by those who may see these.
  if (type === 'members' && can('member_levels')) await resource('member-levels', force);
  const rows: ListedRow[] = await resource(type as RecordType, force);
  if (!isHere()) return;
  const exported = type === 'suppliers' && can('inventory');
  // `URLSearchParams` escapes what was typed: for outlet 3, "a&b" ends up as
  // `store_id=3&…&q=a%26b` and cannot break the address apart.
  const exportAddress = (typed: string) => {
    const query = new URLSearchParams({ store_id: String(storeId), lang: language(), q: typed });
    return `/api/resources/suppliers/export?${query}`;
  };

  const host = $('#main-content')!;
  draw(
    host,
    html`${raw(headWithOutlet(texts, headButtons(type, exported && exportAddress(''))))}
      ${raw(type !== 'suppliers' && resourceInsights(type, rows))}
      <section data-records></section>`,
  );
  // Null when the head holds no download link, hence the `?.` where the search updates it.
  const link = $<HTMLAnchorElement>('[download]', host);
  listScreen<ListedRow>({
    tr,
    host: $('[data-records]', host)!,
    inCard: true,
    title: tr(texts.title),
    searchLabel: tr('Search name or code'),
    ...recordSearch(rows),
    searched: typed => link?.setAttribute('href', exportAddress(typed)),
    count: (_shown, all) => `${number(all)} ${tr('record(s)')}`,
    table: resourceTable(type)!,
  }).show(rows);
}

/**
 * `exportAddress` is false where nothing can be exported, and then no link is drawn. The type must
 * be one that `listOf` knows, since its right decides about the Add button.
 */
function headButtons(type: string, exportAddress: string | false): Markup {
  return html`${raw(exportAddress && html`<a class="button with-sign" href="${exportAddress}" download>${raw(signed('↓', tr('Download Excel')))}</a>`)}
    ${raw(can(listOf(type)!.right, 'create') && html`<button type="button" class="button primary with-sign" data-new-resource="${type}">${raw(signed('＋', tr('Add')))}</button>`)}`;
}
