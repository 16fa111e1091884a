/*
 * Draws the integration keys of a company into the settings panel as a preview that can't be
 * operated, with a notice laid over it. One request brings both the keys and the scopes; the
 * builders below turn them into three cards: an introduction, a form for a new key and the list of
 * existing keys. The builders only return markup and none of them sends anything, so the request
 * and the single draw both belong to the exported function. No click handler is attached here, and
 * nothing of the reply is kept between calls.
 */
import { draw, html, type Markup, raw } from '../../shared/page/html';
import type { Company, IntegrationKey } from '../../shared/records';
import type { ReplyTo } from '../../shared/requests/service';
import { textField } from '../../shared/screen/fields';
import { currentStore } from '../../shell/current-outlet';
import { $ } from '../../shell/dom';
import { api } from '../../shell/request/request';
import { tr } from '../../shell/texts/language';
import { number } from '../../shell/texts/money-text';
import { dateTime } from '../../shell/texts/store-time';
import { framework } from '../../subsystems';

/** How other systems will reach the company's data. It can be looked at, but nothing works yet. */
export async function renderOpenApiSettings(company: Company): Promise<void> {
  // Looked up before the request, so that the check after it is about this very element and not
  // about a panel that has taken its place.
  const host = $('#settings-panel')!;
  // With no current store the request still goes out, with nothing after company_id=.
  const id = currentStore()?.company_id ?? '';
  const reply = await api<ReplyTo<'GET /api/integrations/api-keys'>>(`/api/integrations/api-keys?company_id=${id}`);
  // A reply without scopes falls back to every scope that has a text, so the form still has
  // permissions to show.
  const scopes = reply.scopes ?? Object.keys(framework.openApiScopeCopy);
  // The panel may have been removed from the page while the request ran; drawing into it then
  // would be work nobody sees.
  if (!host.isConnected) return;
  // The cards sit in an inert wrapper: their buttons and fields take neither clicks nor focus, and
  // aria-hidden keeps them from screen readers. The notice stands outside the wrapper so that it
  // is still announced.
  draw(
    host,
    html`<div class="coming-soon">
      <div class="api-page" inert aria-hidden="true">
        ${raw(introduction(company))}${raw(newKey(scopes))}${raw(keyList(reply.data))}
      </div>
      <section class="coming-soon-notice card" role="status">
        <span class="api-mark" aria-hidden="true" data-no-translate>{ }</span>
        <h2>${tr('System integration — Coming soon')}</h2>
        <p>${tr('The integration experience is being prepared. These tools are not available yet.')}</p>
      </section>
    </div>`,
  );
}

function introduction({ brand_name, legal_name }: Company): Markup {
  // Translated with {x} still in place, because the sentence is the key for its translation; the
  // company's name goes in afterwards.
  const access = tr(
    'Integrate ERP, accounting, ecommerce, inventory, or ordering software with a secure API key that can access only {x}.',
  );
  // The name is inserted through a function, so a dollar sign in it, as in "A$&B", stays as typed;
  // a plain replacement string would treat such signs as a pattern. The legal name stands in for
  // an empty brand name.
  return html`<section class="card api-card">
    <p class="eyebrow">Kuvo POS Open API v1</p>
    <h2>${tr('Connect your existing systems')}</h2>
    <p>${access.replace('{x}', () => brand_name || legal_name || '')}</p>
    <p><code data-no-translate>${location.origin}/open-api/v1</code> <button type="button" class="button">${tr('Copy')}</button></p>
    <p><a href="/open-api/docs" target="_blank" rel="noopener">${tr('Open interactive documentation ↗')}</a> <a href="/open-api/openapi.json" target="_blank" rel="noopener">OpenAPI 3.1 JSON</a></p>
    <p class="note"><span><strong>✓ ${tr('Company-isolated by default')}</strong> ${tr('Secrets are hashed at rest, shown once, independently scoped, rate-limited, revocable, and audited.')}</span> <span class="badge">${tr('300 requests / minute / key')}</span></p>
  </section>`;
}

function newKey(scopes: readonly string[]): Markup {
  const rows = scopes.map(scope => {
    // A scope without a text of its own is titled with its raw name and has no description, so a
    // new scope still gets a row.
    const [title, about] = framework.openApiScopeCopy[scope] ?? [scope, ''];
    // Scopes that only read start ticked: one ending in ":read" is checked, one ending in ":write"
    // is not.
    return html`<label class="tick-line"><input type="checkbox" class="tick-box"${scope.endsWith(':read') && ' checked'}><span><strong>${tr(title)}</strong><small>${tr(about)} <code data-no-translate>${scope}</code></small></span></label>`;
  });
  return html`<section class="card api-card">
    <h2>${tr('Create API key')}</h2>
    <p class="quiet">${tr('Use one key per external system so access can be revoked independently.')}</p>
    ${raw(textField({ name: 'name', label: tr('Integration name'), required: true, placeholder: tr('Accounting sync · ERP production'), more: html`maxlength="80"` }))}
    ${raw(textField({ name: 'expires', label: tr('Expires (optional)'), hint: tr('Leave empty for no expiry. You can revoke the key at any time.') }, 'datetime-local'))}
    <fieldset><legend>${tr('Permissions')}</legend><div class="api-scopes">${raw(rows)}</div></fieldset>
    <p class="quiet">${tr('The full secret appears only after creation.')} <button type="button" class="button primary">${tr('Create API key')}</button></p>
  </section>`;
}

function keyList(keys: readonly IntegrationKey[]): Markup {
  // Only the count leaves inactive keys out, the list below it doesn't: of three keys with one
  // inactive, the line says 2 and three cards follow.
  const active = keys.filter(key => key.active).length;
  const none = framework.empty(tr('No API keys'), tr('Create a key when an external system is ready to connect.'));
  return html`<section class="card api-card">
    <h2>${tr('Integration keys')}</h2>
    <p class="quiet">${number(active)} ${tr('active · up to 20 active keys per company')}</p>
    ${raw(keys.length ? keys.map(openApiKeyCard) : none)}
  </section>`;
}

/** One key. Its secret never reaches the page. */
function openApiKeyCard(key: IntegrationKey): Markup {
  const { name, token_prefix, scopes, active, create_time, created_by_name, last_used_time, expires_time } = key;
  const by = created_by_name || tr('Administrator');
  // Joined into one line below. A key that was never used and one without an expiry date each get
  // words in place of a date.
  const times = [
    `${tr('Created')} ${dateTime(create_time)} ${tr('by')} ${by}`,
    `${tr('Last used')} ${last_used_time ? dateTime(last_used_time) : tr('Never')}`,
    expires_time ? `${tr('Expires')} ${dateTime(expires_time)}` : tr('No expiry'),
  ];
  const revoke = html`<button type="button" class="button danger" data-revoke-key="${key.public_id}">${tr('Revoke')}</button>`;
  // The prefix is followed by twelve dots whatever the length of the secret. An inactive key keeps
  // its card but has no button to revoke it.
  return html`<article class="api-key">
    <span class="api-mark" aria-hidden="true" data-no-translate>{ }</span>
    <div>
      <p><strong data-no-translate>${name}</strong> ${raw(framework.apiKeyStatus(key))}</p>
      <p><code data-no-translate>${token_prefix}_${'•'.repeat(12)}</code></p>
      <p class="chips">${raw(scopes.map(scope => html`<code class="chip" data-no-translate>${scope}</code>`))}</p>
      <p class="quiet" data-no-translate>${times.join(' · ')}</p>
    </div>
    ${raw(!!active && revoke)}
  </article>`;
}
