/*
 * Draws the audited provider operations from state.audits as a list, in the order in which they
 * are held there, or one line saying that there are none.
 */
import { draw, html, type Markup, raw } from '../../shared/page/html';
import type { ProviderAuditEntry } from '../../shared/requests/service/consoles/provider';
import { state } from './console-state';
import { $, date, titleCase } from './provider-helpers';

export function renderAudit(): void {
  const rows = state.audits.map(entryRow);
  draw(
    $('#auditRows'),
    rows.length ? html`${raw(rows)}` : html`<li class="empty">No provider operations have been audited yet.</li>`,
  );
}

function entryRow(entry: ProviderAuditEntry): Markup {
  const { create_time, user_name, user_role, action, entity_type, entity_id, company_name } = entry;
  // An entry with entity id 12 ends in "#12"; without an id, trim removes the blank that would be
  // left behind the type.
  const about = `${titleCase(entity_type)} ${entity_id ? `#${entity_id}` : ''}`.trim();
  return html`<li>
    <time>${date(create_time)}</time>
    <p><strong>${user_name || 'System'} · ${titleCase(action)}</strong>
      <small>${about}${company_name && ` · ${company_name}`}</small></p>
    <span class="quiet">${titleCase(user_role)}</span>
  </li>`;
}
