/*
 * Keeps one floating notice in the page while an app update can be offered, and removes it when it
 * can't. Each render reads the shared update status, lets isWanted decide, and hands newly built
 * markup to drawIfChanged. The same element is reused between renders, so rendering repeatedly
 * doesn't stack banners. Wording and button state come from the update-buttons helpers, and the
 * "Later" button carries only a data attribute, as no click handler is attached here.
 */
import { Download, TriangleAlert } from 'lucide';
import { drawIfChanged } from '../../shared/page/draw-if-changed';
import { html, type Markup, raw } from '../../shared/page/html';
import { icon } from '../../shared/page/icon';
import { $ } from '../../shell/dom';
import { state } from '../../shell/state';
import { tr } from '../../shell/texts/language';
import type { AppUpdateStatus } from '../bridge-records';
import { nativeAppInstallerNeedsAttention, nativeAppUpdate } from './app-update-state';
import { nativeAppUpdateAuthReady } from './register-idleness';
import { installButton, nativeAppUpdateFallbackButton, updateProblem, waitingLine } from './update-buttons';

const ID = 'pos-apk-update-banner';

/** Floats over the register and the sign-in screen while an update waits. */
export function renderUpdateBanner(): void {
  const status = nativeAppUpdate.state;
  let banner = $(`#${ID}`);
  if (!status || !isWanted(status)) {
    banner?.remove();
    return;
  }
  // Later renders find this element by its id, so it is created again only after it was removed.
  if (!banner) {
    banner = document.createElement('aside');
    banner.id = ID;
    banner.className = ID;
    banner.setAttribute('role', 'status');
    document.body.append(banner);
  }
  drawIfChanged(banner, bannerMarkup(status));
}

function isWanted({ ready, state: stage, availableVersionCode }: AppUpdateStatus): boolean {
  // A missing or zero version code never counts as put off, because dismissed may itself be 0.
  // With 41 dismissed, 41 stays hidden and 42 shows.
  const putOff = !!availableVersionCode && availableVersionCode === nativeAppUpdate.dismissed;
  // It would lie over what somebody is choosing.
  const isChoosing = !!$('#cashier-product-editor');
  if (!ready || stage === 'installing' || putOff || isChoosing) return false;
  // Away from the register route, or with nobody signed in, nativeAppUpdateAuthReady alone
  // decides.
  return (!!state.boot?.user && state.route === 'pos') || nativeAppUpdateAuthReady();
}

function bannerMarkup(status: AppUpdateStatus): Markup {
  const stopped = nativeAppInstallerNeedsAttention(status);
  return html`<span class="update-sign${stopped && ' warn'}">${raw(icon(stopped ? TriangleAlert : Download))}</span>
    <div class="update-lines">
      <strong>Kuvo POS <span data-no-translate>${status.availableVersion}</span> ${tr('is ready')}</strong>
      <p class="quiet">${detail(status, stopped)}</p>
      ${raw(waitingLine())}
    </div>
    <div class="update-actions">
      <button type="button" class="button plain" data-apk-update-later>${tr('Later')}</button>
      ${raw(nativeAppUpdateFallbackButton(status))}
      ${raw(installButton(status))}
    </div>`;
}

/**
 * Only an explicit false asks for the Android permission; an undefined canRequestInstall gets the
 * ordinary line.
 */
function detail(status: AppUpdateStatus, stopped: boolean): string {
  if (stopped) return updateProblem(status);
  return tr(
    status.canRequestInstall === false
      ? 'Allow updates from Kuvo POS in Android settings, then return to the app.'
      : 'Verified app update · Your saved data is retained.',
  );
}
