/*
 * Draws two tables of best sellers, one by category and one by item, in the order in which the
 * reply lists them. Both share one row builder, so figures are formatted alike, and the language,
 * money and number formats come from the options or fall back to plain defaults. Nothing is sorted
 * or added up here.
 */
import { moneyMarkup } from '../../../shared/money/money-markup';
import { idr as rupiah } from '../../../shared/money/rupiah';
import { html, type Markup, raw } from '../../../shared/page/html';
import type { RankedSales } from '../../../shared/records';
import type { DashboardData, DashboardOptions } from './dashboard-options';
import { wordsFor } from './dashboard-texts';

/**
 * The table titles name this number in words of their own, in each language.
 */
const TOP = 10;

type Item = DashboardData['top_items'][number];

/** What sold best, by category and by item. */
export function rankings(reply: DashboardData, options: DashboardOptions = {}): Markup {
  const { lang, idr = rupiah, number = String } = options;
  const texts = wordsFor(lang);
  // A null rank marks a child row: it gets the sub-row class and an empty rank cell. Missing
  // quantities and revenues count as 0.
  const row = (rank: number | null, name: Markup, { quantity, revenue }: RankedSales) =>
    html`<tr class="${!rank && 'sub-row'}"><td class="rank">${rank}</td><td>${raw(name)}</td><td class="figure">${number(quantity ?? 0)}</td><td class="figure">${raw(moneyMarkup(idr(revenue ?? 0)))}</td></tr>`;
  const named = (name: string) => html`<span data-no-translate>${name}</span>`;
  // The cut comes before the children are added, so it limits categories and not rows: ten
  // categories with three children each give 40 rows. A category whose id is null gets the
  // translated label in place of its name.
  const categories = (reply.top_categories ?? [])
    .slice(0, TOP)
    .flatMap((category, index) => [
      row(index + 1, category.id === null ? html`${texts.uncategorised}` : named(category.name), category),
      ...(category.children ?? []).map(child => row(null, named(child.name), child)),
    ]);
  const items = (reply.top_items ?? []).slice(0, TOP).map((item, index) => row(index + 1, itemCell(item), item));
  // With no rows, a single cell across all four columns says so.
  const table = (title: string, rows: Markup[]) => html`<section class="card">
    <header class="card-head"><h2>${title}</h2></header>
    <table><thead><tr><th class="rank">No.</th><th>${texts.name}</th><th class="figure">${texts.quantity}</th><th class="figure">${texts.amount}</th></tr></thead>
      <tbody>${raw(rows.length ? rows : html`<tr><td colspan="4" class="no-rows">${texts.empty}</td></tr>`)}</tbody></table>
  </section>`;
  return html`<div class="rankings">${raw(table(texts.categories, categories))}${raw(table(texts.items, items))}
    <p class="quiet">${texts.basis}</p></div>`;
}

/** Its first letter, below its picture if it has one. */
function itemCell({ name, image_url, variants = [] }: Item): Markup {
  // Destructuring takes the first whole character, even one made of two code units. A missing or
  // empty name gives "?".
  const [letter = '?'] = (name ?? '').toUpperCase();
  // Only a path such as /media/12 becomes a picture; with anything else the letter stands alone.
  const picture =
    /^\/media\/\d+$/.test(image_url ?? '') && html`<img src="${image_url}" alt="" loading="lazy" data-ranking-picture>`;
  return html`<span class="ranked-item" data-no-translate><span class="thumb" aria-hidden="true">${letter}${raw(picture)}</span><span>${name}${raw(variants.length > 0 && html`<small>${variants.join(' · ')}</small>`)}</span></span>`;
}
