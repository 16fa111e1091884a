/*
 * Fills a register view that isn't available with a notice and the ways out of it, set into the
 * register's usual shell. The view comes from `state.posView`, which gives the icon, the title and
 * the shell's current view, so it must be set before drawing.
 */
import { type IconNode, LayoutDashboard, LockKeyhole, LogOut } from 'lucide';
import { draw, html, type Markup, raw } from '../../shared/page/html';
import { icon } from '../../shared/page/icon';
import { ticket } from '../../subsystems';
import { androidPosHost } from '../android-host';
import { registerViewTitle } from '../dialogs/notices';
import { $ } from '../dom';
import { state } from '../state';
import { tr } from '../texts/language';

/** Stands in for a view of the register that isn't built yet; the register can be locked and left from there. */
function registerPlaceholder(): Markup {
  // The name becomes both the id and a data attribute: `register-lock` gives `id="register-lock"`
  // and `data-register-lock`. No click is bound here.
  const action = (name: string, label: string, shape: IconNode) =>
    html`<button type="button" class="button" id="${name}" data-${name}>${raw(icon(shape))}<span>${tr(label)}</span></button>`;
  return html`<section class="empty placeholder">
    <span class="placeholder-sign">${raw(ticket.controlIcon(state.posView))}</span>
    <p>${tr('This screen is not available yet.')}</p>
    <div class="placeholder-actions">
      ${raw(action('register-lock', 'Lock screen', LockKeyhole))}
      ${raw(!androidPosHost() && html`<a class="button" href="#dashboard">${raw(icon(LayoutDashboard))}<span>${tr('Dashboard')}</span></a>`)}
      ${raw(action('register-sign-out', 'Sign out', LogOut))}
    </div>
  </section>`;
}

/** For a view that paints itself. */
export async function drawRegisterPlaceholder(): Promise<void> {
  // The switchers are synchronised after the drawing, because they are looked for in the new
  // content.
  const host = $('#main-content')!;
  draw(host, ticket.cashierShell(state.posView, registerPlaceholder(), registerViewTitle(state.posView)));
  globalThis.VezERIR18a?.syncSwitchers(host);
}
