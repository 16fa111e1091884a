/*
 * Lists the pairings, lets the operator create, rotate or revoke them, and shows a newly issued
 * code until it is hidden. Each of these actions runs through once under a key that the markup
 * looks up in state.pending to disable the button, and calls reload when it has succeeded.
 * bindPairing has to run before renderPairs, which needs the steady list made there.
 */
import { copyValue } from '../../shared/page/copy-value';
import { html, type Markup, raw } from '../../shared/page/html';
import { redraw } from '../../shared/page/redraw';
import { type SteadyList, steadyList } from '../../shared/page/steady-list';
import type { DataOf } from '../../shared/requests/module-request';
import type { IssuedCode, PairingRecord } from '../../shared/requests/service/migration/direct';
import { stamp } from './format';
import { api } from './request';
import { element, once, state, tell } from './view-state';

/**
 * The create button's disabled check and its click handler share this key, so they can't drift
 * apart.
 */
const CREATE = 'pairs/create';
let pairs: PairingRecord[] = [];
let steady: SteadyList;

export function renderPairs(listed = pairs): void {
  pairs = listed;
  element<HTMLButtonElement>('pair').disabled = !state.configured || state.pending.has(CREATE);
  // Nobody copies a code that connects no more. It has the ID of its pairing in it.
  const { value: code } = element<HTMLTextAreaElement>('new-code');
  // A revoked pairing whose ID is not in the box leaves the shown code alone.
  if (pairs.some(({ id, revoked }) => revoked && code.includes(id))) hidePair();
  steady.change(() => redraw(element('pairs'), html`<ul data-items="pairs">${raw(pairs.map(pairMarkup))}</ul>`));
}

function pairMarkup({ id, revoked, expires }: PairingRecord): Markup {
  const standing = revoked ? 'revoked' : `expires ${stamp(expires)}`;
  const button = (action: string, label: string) =>
    html`<button class="button" type="button" data-pair="${id}" data-pair-action="${action}"${raw(
      state.pending.has(`pairs/${id}/${action}`) && html` disabled`,
    )}>${label}</button>`;
  const actions = html`<p class="quiet">The pairing ID alone cannot connect. Use Refresh code to reveal a new full pairing code.</p>
    <div class="button-row">${raw([button('revoke', 'Revoke code'), button('rotate', 'Refresh code')])}</div>`;
  // Revocation changes the key, so the row without buttons has a different key from the row that
  // had them.
  return html`<li data-key="${id} ${revoked && 'revoked'}"><span>Pairing ID: <code>${id}</code> · ${standing}</span>${raw(!revoked && actions)}</li>`;
}

/** The code is shown once, and only while the operator stays. */
function showPair({ pairing_code, expires }: IssuedCode): void {
  element('new-code-label').hidden = false;
  element<HTMLTextAreaElement>('new-code').value = pairing_code;
  element('copy-code').hidden = false;
  tell('copy-message', 'Copy this full code to the local PC. The pairing ID in the list below is for reference only.');
  tell('code-expiry', `Expires ${stamp(expires)}. Copy this into the giver PC; it is not shown again.`);
}

/**
 * Clears both the code typed in and the code issued. An answer still on its way is not stopped
 * here but by the visit check in issue.
 */
export function forgetCodes(): void {
  element<HTMLInputElement>('code').value = '';
  hidePair();
}

function hidePair(): void {
  // Emptying the box also makes copyCode do nothing, as it returns on an empty value.
  element<HTMLTextAreaElement>('new-code').value = '';
  element('new-code-label').hidden = true;
  element('copy-code').hidden = true;
  tell('copy-message', '');
  tell('code-expiry', '');
}

async function copyCode(): Promise<void> {
  const box = element<HTMLTextAreaElement>('new-code');
  if (!box.value) return;
  try {
    await copyValue(box.value);
    tell('copy-message', 'Full pairing code copied. Paste it into Receiver pairing code on the local PC.');
  } catch {
    // When copying fails, the code is left selected so that the operator can copy it by hand.
    box.focus();
    box.select();
    tell('copy-message', 'Select and copy the complete pairing code shown above.');
  }
}

export function bindPairing(reload: () => void): void {
  const change = (key: string, work: () => Promise<void>) =>
    once(key, renderPairs, async () => {
      // If the work fails, the await throws and the reload is skipped.
      await work();
      reload();
    });
  const issue = (key: string, path: string) =>
    change(key, async () => {
      // Taken before the request, to be compared with the visit at the time of the answer.
      const { visit } = state;
      const issued = await api<
        DataOf<'POST /api/zorim/migration2/pairs' | 'POST /api/zorim/migration2/pairs/{id}/rotate'>
      >(path, { method: 'POST', body: {} });
      // If the visit has changed meanwhile, the code is dropped unseen, though the reload still
      // follows. Refresh code then gets the operator a new one.
      if (visit === state.visit) showPair(issued);
    });
  element('pair').addEventListener('click', () => issue(CREATE, '/pairs'));
  element('copy-code').addEventListener('click', copyCode);
  steady = steadyList(element('pairs'), '[data-pair]');
  element('pairs').addEventListener('click', event => {
    const pressed = (event.target as Element).closest<HTMLElement>('[data-pair]');
    if (!pressed || !steady.takes(pressed)) return;
    const { pair, pairAction } = pressed.dataset;
    // The key must equal the one pairMarkup looks up, or a button would stay enabled during its
    // own request. For pairing "abc", rotating has the key "pairs/abc/rotate" in both places.
    const [key, path] = [`pairs/${pair}/${pairAction}`, `/pairs/${pair}`];
    if (pairAction === 'rotate') issue(key, `${path}/rotate`);
    if (pairAction === 'revoke') change(key, () => api(path, { method: 'DELETE' }));
  });
}
