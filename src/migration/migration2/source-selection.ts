/*
 * Draws the companies and outlets of an inspected source as tick lists and keeps what is ticked in
 * the widget's two sets, `enterprises` and `shops`. `bindSelection` wires the inputs: a tick
 * changes the sets first, then `invalidate` drops the plan and the lists are drawn again from the
 * sets. `inspectSource` brings the `inspection` that the lists are made of and empties both sets,
 * while `choiceOf` hands the sets on together with the period fields. `invalidate` also raises
 * `revision`, and an inspection reply that finds another number than it left with is dropped.
 */
import { choose, foundCompanies, tickRow } from '../../shared/migration';
import { html, type Markup, raw } from '../../shared/page/html';
import { redraw } from '../../shared/page/redraw';
import type { DataOf } from '../../shared/requests/module-request';
import type { MigrationRun } from '../../shared/requests/service/migration/runs';
import type { SourceInspection } from '../../shared/requests/service/migration/source';
import type { SourceChoice } from './source-payload';
import { drawPlan } from './source-plan-panel';
import { report, type SourceWidget, say, sayFailure, updateControls } from './source-widget';

/** What the source holds, and which of it is wanted. */
function drawChoices(widget: SourceWidget): void {
  const { inspection, enterprises, shops, part } = widget;
  if (!inspection) return;
  const { tenants } = inspection;
  // The search narrows the company list alone. A ticked company that it hides stays in
  // `enterprises`, so its outlets are still offered and it is still counted.
  const found = foundCompanies(tenants.enterprises, part<HTMLInputElement>('search').value);
  const companies = found.map(({ id, enterprise_name, enterprise_code }) =>
    tickRow(id, enterprise_name, enterprise_code, enterprises),
  );
  // The sets hold texts, so ids are turned into texts before they are looked up: the number 7
  // would not be found where '7' is stored.
  const offered = tenants.shops.filter(({ enterprise_id }) => enterprises.has(String(enterprise_id)));
  const outlets = offered.map(({ id, shop_name, code }) => tickRow(id, shop_name, code, shops));
  const targets = offered
    .filter(({ id }) => shops.has(String(id)))
    .map(
      ({ id, shop_name }) =>
        html`<li data-key="${id}"><b>${shop_name || id}</b><span>Create new outlet on production</span></li>`,
    );
  drawList(widget, 'companies', companies, 'No matching companies.');
  drawList(widget, 'outlets', outlets, 'Select a company to see its outlets.');
  redraw(part('mappings'), html`<ul data-items="targets">${raw(targets)}</ul>`);
  const count = (amount: number, one: string, many: string) => `${amount} ${amount === 1 ? one : many}`;
  const [company, outlet] = [count(enterprises.size, 'company', 'companies'), count(shops.size, 'outlet', 'outlets')];
  part('selection').textContent = `${company} · ${outlet} selected`;
}

function drawList({ part }: SourceWidget, name: string, choices: Markup[], none: string): void {
  redraw(part(name), choices.length ? html`<div data-items="${name}">${raw(choices)}</div>` : html`<p>${none}</p>`);
}

/** What is being captured is no choice any more: the next merchant's plan would take it along. */
export function untick(widget: SourceWidget, { scope }: MigrationRun): void {
  // A run without a scope leaves both sets as they are.
  for (const id of scope?.enterprise_ids ?? []) widget.enterprises.delete(String(id));
  for (const id of scope?.shop_ids ?? []) widget.shops.delete(String(id));
  // Unlike `invalidate`, this leaves the plan and the revision alone, so the run on show stays.
  drawChoices(widget);
}

/** Whatever a plan was built from has changed. */
export function invalidate(widget: SourceWidget): void {
  widget.revision++;
  // `selected` has to go with the plan, because `report` falls back on it: only with both gone is
  // the host told that a new selection is being edited.
  Object.assign(widget, { plan: null, selected: null, actionError: null });
  say(widget, 'Selection changed. Build a fresh read-only plan.');
  drawPlan(widget);
  updateControls(widget);
  report(widget);
}

/**
 * The sets are handed over themselves, not as copies, so a later tick shows in a choice taken
 * earlier. The other fields are read from the page at the time of the call, `start` and `end` even
 * while `lifetime` disables them.
 */
export function choiceOf(widget: SourceWidget): SourceChoice {
  const { part, enterprises, shops, inspection } = widget;
  const value = (name: string) => part<HTMLInputElement>(name).value;
  return {
    enterprises,
    shops,
    inspection,
    lifetime: part<HTMLInputElement>('lifetime').checked,
    start: value('start'),
    end: value('end'),
    timezone: value('timezone'),
  };
}

export function bindSelection(widget: SourceWidget): void {
  // The handlers hold on to these two set objects. Whoever resets the selection must empty them,
  // as `inspectSource` does; a new set put in their place would never see a tick.
  const { part, enterprises, shops } = widget;
  const on = (name: string, event: string, work: (target: HTMLInputElement) => void) =>
    part(name).addEventListener(event, ({ target }) => work(target as HTMLInputElement));
  on('search', 'input', () => drawChoices(widget));
  on('companies', 'change', ({ value, checked }) => {
    choose(enterprises, value, checked);
    // The company's own state is applied to each of its outlets, so what was chosen outlet by
    // outlet gives way to it.
    for (const { id, enterprise_id } of widget.inspection!.tenants.shops)
      if (String(enterprise_id) === value) choose(shops, String(id), checked);
    invalidate(widget);
    drawChoices(widget);
  });
  on('outlets', 'change', ({ value, checked }) => {
    choose(shops, value, checked);
    invalidate(widget);
    drawChoices(widget);
  });
  on('lifetime', 'change', ({ checked }) => {
    for (const name of ['start', 'end']) part<HTMLInputElement>(name).disabled = checked;
    invalidate(widget);
  });
  for (const name of ['start', 'end', 'timezone']) on(name, 'input', () => invalidate(widget));
}

/**
 * Stands apart from the selection: it neither raises nor compares `revision`, so its result is
 * told even if ticks changed meanwhile.
 */
export async function testSource(widget: SourceWidget): Promise<void> {
  widget.testing = true;
  updateControls(widget);
  say(widget, 'Testing the read-only source connection…');
  try {
    const test = await widget.request<DataOf<'POST /api/zorim/migrations/source/test'>>('/source/test', {
      method: 'POST',
    });
    const access = test.session_read_only ? 'READ ONLY' : 'Review source permissions';
    say(widget, `Source connected · ${test.server_version || 'MySQL'} · ${access} · ${test.latency_ms} ms`);
  } catch (error) {
    sayFailure(widget, error);
  } finally {
    widget.testing = false;
    updateControls(widget);
  }
}

export async function inspectSource(widget: SourceWidget): Promise<void> {
  // Must come before the revision is read. The other way round, this call would raise the number
  // itself and take its own reply for an outdated one.
  invalidate(widget);
  const { revision } = widget;
  widget.inspecting = true;
  updateControls(widget);
  try {
    const inspection = await widget.request<DataOf<'POST /api/zorim/migrations/source/inspect'>>('/source/inspect', {
      method: 'POST',
    });
    // Leaving with revision 5 and finding 6 means that the selection changed on the way. The
    // `finally` block still runs on this return, so the button is freed.
    if (revision !== widget.revision) return;
    widget.inspection = inspection;
    // Ticks belong to the inspection they were made on, and `drawChoices` below reads the sets, so
    // they are emptied before it.
    widget.enterprises.clear();
    widget.shops.clear();
    redraw(widget.part('inspection'), inspectionMarkup(inspection));
    drawChoices(widget);
    say(widget, 'Inspection complete. Select the companies and outlets to preserve.');
  } catch (error) {
    sayFailure(widget, error);
  } finally {
    widget.inspecting = false;
    updateControls(widget);
  }
}

function inspectionMarkup({ object_counts, fingerprint }: SourceInspection): Markup {
  const [schemas, tables, columns] = [object_counts.schemas, object_counts.tables, object_counts.columns].map(count =>
    count.toLocaleString(),
  );
  return html`<p><b>${schemas} schemas · ${tables} tables</b> · ${columns} columns inspected.</p><small>Schema fingerprint: ${fingerprint}</small>`;
}
