/*
 * Hosts the pages of member cards and top-up plans, whose own code is reached through globals.
 * Each page gets its heading and an empty section first, then a context of shell functions, and is
 * asked to render itself into that section.
 */
import { draw, html, raw } from '../../shared/page/html';
import { currentStore } from '../../shell/current-outlet';
import { closeModal, modal } from '../../shell/dialogs/dialogs';
import { toast } from '../../shell/dialogs/notices';
import { $ } from '../../shell/dom';
import { can } from '../../shell/permissions';
import { api } from '../../shell/request/request';
import { state } from '../../shell/state';
import { idr, number } from '../../shell/texts/money-text';
import { framework } from '../../subsystems';

/** What both pages are handed. They live as long as the outlet and the view stay the same. */
function pageContext(view: string) {
  // Copied now, so that `isCurrent` compares the outlet of the time of opening with the one in
  // `state` later.
  const { storeId } = state;
  return {
    host: $<HTMLElement>('[data-loyalty-page]')!,
    api,
    can,
    modal,
    closeModal,
    toast,
    money: idr,
    number,
    companyId: Number(currentStore()?.company_id),
    // Turns false as soon as the route, the view or the outlet changes, which lets a late reply be
    // dropped.
    isCurrent: () => state.route === 'classic' && state.classicView === view && state.storeId === storeId,
  };
}

export function memberCardReference() {
  // Gives undefined while the global is absent; the render is then skipped and the section stays
  // empty.
  return globalThis.NalvoMemberCardReference?.create({
    ...pageContext('member-cards'),
    storeId: Number(state.storeId),
    accessibleStores: state.boot?.stores ?? [],
  });
}

export function topupPlanReference() {
  return globalThis.NalvoTopupPlanReference?.create(pageContext('topup-plans'));
}

function drawHead(view: string): void {
  // Must run before the context is made, because `pageContext` looks up this section as its host.
  draw($('#main-content')!, html`${raw(framework.classicHead(view))}<section data-loyalty-page></section>`);
}

/** The kinds of member cards, and what each gives. */
export async function renderMemberCards(): Promise<void> {
  drawHead('member-cards');
  await memberCardReference()?.render();
}

/** What members may top up with. */
export async function renderMemberTopupPlans(): Promise<void> {
  drawHead('topup-plans');
  await topupPlanReference()?.render();
}
