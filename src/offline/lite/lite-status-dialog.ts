/*
 * Shows a register that depends on a cashier where it stands: a dialog that can't be closed while
 * orders are blocked, and a badge that opens the same dialog while they aren't.
 * paintZazaVevoStatus is the one entry for drawing and may be called at any time, since it works
 * out the whole state anew and reuses the elements it finds by id. What has to last between paints
 * is page.zazavevoPresence.detailsOpen, set by the badge and cleared on closing. The notices of
 * the page travel into the dialog and back with it.
 */
import { Check, Circle } from 'lucide';
import { drawIfChanged } from '../../shared/page/draw-if-changed';
import { draw, html, type Markup, raw } from '../../shared/page/html';
import { icon } from '../../shared/page/icon';
import { signOutWorkAccount } from '../../shell/account/sign-out';
import { androidPosHost } from '../../shell/android-host';
import { currentStore } from '../../shell/current-outlet';
import { withButtonOff } from '../../shell/dialogs/busy-button';
import { $ } from '../../shell/dom';
import { page, state } from '../../shell/state';
import { tr } from '../../shell/texts/language';
import { bridge } from '../../subsystems';
import { nativeLanSupported } from '../device-support';
import { zazavevoOrderBlocked, zazavevoRequired } from './lite-presence';
import { zazavevoProgress } from './lite-progress';
import { configurePosPeerNetwork } from './pos-peer-network';
import { refreshZazaVevoPresence } from './presence-check';

const DIALOG = 'zazavevo-status';
const BADGE = 'zazavevo-connection';

/** Locks a register that nobody vouches for, and says why. While somebody does, a badge leads to the details. */
export function paintZazaVevoStatus(): void {
  if (!zazavevoRequired() || !state.storeId) {
    removeLiteStatus();
    return;
  }
  const isBlocked = zazavevoOrderBlocked();
  if (isBlocked) $(`#${BADGE}`)?.remove();
  else paintBadge();
  // A dialog that came with the lock goes by itself once somebody vouches. One opened from the
  // badge stays through later paints, because detailsOpen is still set.
  if (isBlocked || page.zazavevoPresence.detailsOpen) paintDialog(isBlocked);
  else closeDialog();
}

export function removeLiteStatus(): void {
  $(`#${BADGE}`)?.remove();
  closeDialog();
}

/** The main register is away, and this one goes on with its own data. */
function sellsAlone(): boolean {
  // Without LAN support there is no main register to miss, so this is false and the usual texts
  // apply.
  return nativeLanSupported() && !page.zazavevoPresence.status?.mainReachable;
}

function paintBadge(): void {
  // The listener is added with the element, so a badge that is found again must not be set up
  // twice.
  const badge = $(`#${BADGE}`) ?? newBadge();
  drawIfChanged(
    badge,
    html`${sellsAlone() ? 'POS Lite · Data lokal · Status koneksi' : tr('ZazaVevo connected · View connection log')}`,
  );
  badge.classList.toggle('alone', sellsAlone());
}

function newBadge(): HTMLElement {
  const badge = document.createElement('button');
  Object.assign(badge, { id: BADGE, type: 'button', className: BADGE });
  badge.addEventListener('click', () => {
    page.zazavevoPresence.detailsOpen = true;
    paintZazaVevoStatus();
  });
  document.body.append(badge);
  return badge;
}

function paintDialog(isBlocked: boolean): void {
  const dialog = $<HTMLDialogElement>(`#${DIALOG}`) ?? newDialog();
  const part = (name: string) => $(`[data-part="${name}"]`, dialog)!;
  drawIfChanged(part('state'), headMarkup(isBlocked));
  drawIfChanged(part('progress'), progressMarkup());
  drawIfChanged(part('log-head'), html`${tr('Connection check details and logs')}`);
  drawIfChanged(part('next'), nextCheckMarkup());
  drawLog(part('log'));
  drawIfChanged(part('help'), html`${tr(nativeLanSupported() ? HELP_OF_DEVICE : HELP_OF_ROLE)}`);
  drawIfChanged(part('actions'), actionsMarkup());
  // The markup of the actions doesn't know of the lock, and an unchanged part isn't drawn again,
  // so the button is shown or hidden at each paint, after the actions are there.
  $('[data-zazavevo-close]', dialog)!.hidden = isBlocked;
  bridge.renderZazaVevoAppUpdate();
  // Every check paints, and showModal is meant for a dialog that isn't open: on one opened without
  // it, the call throws.
  if (dialog.open) return;
  if (typeof dialog.showModal === 'function') dialog.showModal();
  else (dialog as HTMLElement).setAttribute('open', '');
}

function newDialog(): HTMLDialogElement {
  const dialog = document.createElement('dialog');
  Object.assign(dialog, { id: DIALOG, className: 'zazavevo-gate' });
  dialog.setAttribute('aria-labelledby', 'zazavevo-title');
  dialog.setAttribute('aria-modal', 'true');
  // Its parts are drawn one by one: a press, the focus and the place in the log outlast the next check.
  draw(
    dialog,
    html`<div class="gate-state">
      <div data-part="state"></div>
      <div data-zazavevo-app-update></div>
      <div data-part="progress"></div>
      <footer data-part="actions"></footer>
    </div>
    <div class="gate-log">
      <details open><summary data-part="log-head"></summary><p class="quiet" data-part="next"></p><ol data-part="log" tabindex="0"></ol></details>
      <p class="quiet" data-part="help"></p>
    </div>`,
  );
  dialog.addEventListener('keydown', event => {
    // Keys pressed in the dialog stay in it, so shortcuts further up the page don't act behind the
    // lock.
    event.stopPropagation();
    if (event.key !== 'Escape') return;
    // A browser lets the second press through, whatever the dialog says to its request.
    event.preventDefault();
    closeUnlessBlocked();
  });
  // The browser's own request to close, which needn't come from a key. Left alone, it would close
  // the dialog without asking whether the register is blocked.
  dialog.addEventListener('cancel', event => {
    event.preventDefault();
    closeUnlessBlocked();
  });
  // One listener for the whole dialog, because the buttons are replaced whenever their markup
  // changes.
  dialog.addEventListener('click', event => void act(event.target as Element));
  document.body.append(dialog);
  // Notices would lie beneath it.
  const notices = $('#toast-stack');
  if (notices) dialog.append(notices);
  return dialog;
}

function closeUnlessBlocked(): void {
  // Asked at the press and not taken from the last paint: an answer can pass its 30 seconds in
  // between.
  if (zazavevoOrderBlocked()) return;
  page.zazavevoPresence.detailsOpen = false;
  closeDialog();
}

function closeDialog(): void {
  const dialog = $(`#${DIALOG}`);
  const notices = dialog && $('#toast-stack', dialog);
  // Before the dialog is removed, or the notices would vanish with it and later ones would have no
  // place.
  if (notices) document.body.append(notices);
  dialog?.remove();
}

function headMarkup(isBlocked: boolean): Markup {
  const [title, text] = explanation(isBlocked);
  return html`<p class="eyebrow">${tr('ZazaVevo dependency')}</p><h2 id="zazavevo-title">${tr(title)}</h2><p>${tr(text)}</p>`;
}

function explanation(isBlocked: boolean): [title: string, text: string] {
  // The lock comes first: a blocked register may also have its main one out of reach, and would
  // otherwise read that local work is available.
  if (isBlocked) return ['Waiting for local setup', 'Connect once to prepare this POS. Saved work is retained.'];
  if (!sellsAlone())
    return ['Cashier connection verified', 'This device is connected to an authorized independent cashier.'];
  const otherwise =
    'The main POS is not reachable. Local work remains available; background sync will use the server when possible.';
  // An empty reason falls back on the general text, as a missing one does.
  return ['POS Lite · Local data available', page.zazavevoPresence.status?.reason || otherwise];
}

function progressMarkup(): Markup {
  const { steps, complete, percent } = zazavevoProgress();
  // With two of four steps passed this reads 2 / 4, and the bar is 50% wide.
  const count = `${complete} / ${steps.length}`;
  const rows = steps.map(({ label, passed }) => {
    const sign = html`<span class="step-sign" aria-label="${tr(passed ? 'passed' : 'waiting')}">${raw(icon(passed ? Check : Circle))}</span>`;
    return html`<li class="${passed ? 'passed' : 'waiting'}">${raw(sign)}<span>${tr(label)}</span></li>`;
  });
  return html`<div class="gate-progress" role="progressbar" aria-valuemin="0" aria-valuemax="100" aria-valuenow="${percent}" aria-valuetext="${count} ${tr('checks passed')}"><i style="width: ${percent}%"></i></div>
    <p class="quiet">${count} ${tr('checks passed')}</p>
    <ul class="gate-steps">${raw(rows)}</ul>`;
}

function nextCheckMarkup(): Markup {
  const store = currentStore();
  // The outlet's name is data, not interface text, so it is marked to be left out of translation.
  const name = store ? html`<span data-no-translate>${store.name}</span>` : html`${tr('Selected outlet')}`;
  return html`${raw(name)} · ${tr('Next check within 10 seconds')}`;
}

/** The newest comes first; whoever reads further down stays where they are. */
function drawLog(list: HTMLElement): void {
  const { logs } = page.zazavevoPresence;
  // Measured before drawing, as new rows change the height. With a height of 500 and a position of
  // 120, 380 lie below; a new row of 20 on top makes the height 520 and the position 140, so the
  // same rows stay in view.
  const below = list.scrollHeight - list.scrollTop;
  // At the very top nobody is reading back, so the list stays there and shows the newest row.
  const isReading = list.scrollTop > 0;
  const rows = logs.map(
    ({ at, message }) => html`<li><time>${new Date(at).toLocaleTimeString()}</time><span>${tr(message)}</span></li>`,
  );
  drawIfChanged(
    list,
    html`${raw(rows.length ? rows.reverse() : html`<li class="untimed">${tr('Starting session and LAN checks…')}</li>`)}`,
  );
  if (isReading) list.scrollTop = list.scrollHeight - below;
}

const HELP_OF_DEVICE =
  'Main POS discovery follows the device identity when its IP changes. Check that both devices share a reachable LAN, or enter the main POS IP in Nearby POS settings.';
const HELP_OF_ROLE =
  'The cashier role needs POS access and permission to take bill payments, with ZazaVevo dependency off. Use a different staff login on each tablet.';

function actionsMarkup(): Markup {
  const discover = html`<button type="button" class="button" data-zazavevo-lan>${tr('Enable LAN discovery')}</button>`;
  return html`<button type="button" class="button primary" data-zazavevo-check>${tr('Check again')}</button>
    ${raw(androidPosHost() && discover)}
    <button type="button" class="button" data-zazavevo-close>${tr('Close')}</button>
    <button type="button" class="button plain" data-zazavevo-signout>${tr('Sign out')}</button>`;
}

async function act(pressed: Element): Promise<void> {
  // The press may land on something inside a button, so the button is looked for upwards. Presses
  // elsewhere in the dialog find none and do nothing.
  const button = pressed.closest<HTMLButtonElement>('[data-part="actions"] button');
  if (!button) return;
  const { dataset } = button;
  // The data attributes have no value and read as empty text, which counts as false; so their
  // presence is tested and not their content.
  if ('zazavevoCheck' in dataset) await withButtonOff(button, () => refreshZazaVevoPresence({ force: true }));
  if ('zazavevoLan' in dataset) await withButtonOff(button, discover);
  if ('zazavevoClose' in dataset) closeUnlessBlocked();
  if ('zazavevoSignout' in dataset) await withButtonOff(button, () => signOutWorkAccount({ confirmSignOut: false }));
}

async function discover(): Promise<void> {
  // Somebody pressed the button, so asking for permission is in place here; the check that runs by
  // itself passes false.
  await configurePosPeerNetwork({ requestPermission: true, discover: true });
  // Forced, since an answer from a few seconds ago would otherwise be handed back without regard
  // to the new neighbours.
  await refreshZazaVevoPresence({ force: true });
}
