/*
 * Puts a view's content into the register's page frame: the rail beside a main area, with a title
 * bar above the content and a dock below where the view has none. The full shell and the plainer
 * stage share one helper for views that bring their own title bar. The rail and the title bar's
 * tools can pass through `named`, which lets a caller handle these two parts separately from the
 * rest.
 */
import { Settings } from 'lucide';
import { html, type Markup, raw } from '../../shared/page/html';
import { icon } from '../../shared/page/icon';
import { everyPart, type NamedPart } from '../../shared/page/patch';
import { languageOption } from '../../shell/account/sign-in-screen';
import { can } from '../../shell/permissions';
import { page } from '../../shell/state';
import { tr } from '../../shell/texts/language';
import { controlIcon } from './control-icons';
import { cashierDock } from './register-dock';
import { cashierRail } from './register-rail';

/**
 * The register's frame around a view. With `dockInContent` the view has the dock in it; the orders view
 * also brings a title bar of its own.
 */
export function cashierShell(
  active: string,
  content: Markup,
  title = 'Register',
  actions?: Markup,
  dockInContent = false,
  named: NamedPart = everyPart,
): Markup {
  const rail = named('rail', cashierRail(active));
  // Returns before the title bar and the dock are built, so `title`, `actions` and `dockInContent`
  // have no effect for the orders view.
  if (active === 'orders') return stageBeside(rail, content, ' cashier-orders-reference');
  const stage = `cashier-stage cashier-stage-with-compact-dock${dockInContent ? ' cashier-stage-with-ticket-dock' : ''}`;
  return html`<section class="register-shell cashier-workstation">
    ${raw(rail)}
    <main class="${stage}">
      ${raw(cashierTop(title, actions, named))}
      ${raw(content)}
      ${raw(!dockInContent && cashierDock(active, 'bottom'))}
    </main>
  </section>`;
}

/** The frame for a view with a title bar of its own. */
export function cashierStage(active: string, content: Markup): Markup {
  // Takes no `named`, so the rail is used just as it was drawn.
  return stageBeside(cashierRail(active), content);
}

function stageBeside(rail: Markup, content: Markup, kind = ''): Markup {
  return html`<section class="register-shell cashier-workstation${kind}">
    ${raw(rail)}
    <main class="cashier-stage">${raw(content)}</main>
  </section>`;
}

const REGISTER_LANGUAGES = [
  ['id', 'ID'],
  ['en', 'EN'],
  ['zh-CN', '中文'],
] as const;

/** The register's title bar. `actions` stand before its own controls. */
export function cashierTop(title: string, actions?: Markup, named: NamedPart = everyPart): Markup {
  // The clock is drawn empty. `updateStoreClock` fills it once the frame is on the page, so a
  // drawing without that upkeep shows no time.
  return html`<header class="cashier-worktop">
    <div class="worktop-title">
      <h1>${tr(title)}</h1>
      <span id="register-clock" class="quiet" data-no-translate></span>
    </div>
    ${raw(named('tools', worktopTools(actions)))}
  </header>`;
}

/** `actions` stand before what every title bar has. */
export function worktopTools(actions?: Markup): Markup {
  const refresh = tr('Refresh / update POS');
  return html`<div class="worktop-tools${!!actions && ' with-actions'}">
    ${raw(actions)}
    <label class="field"><select class="language-switcher" aria-label="${tr('Language')}">
      ${raw(REGISTER_LANGUAGES.map(([code, name]) => languageOption(code, name)))}
    </select></label>
    <button type="button" class="button icon-only" data-action="refresh-pos-page" title="${refresh}" aria-label="${refresh}">${raw(controlIcon('refresh'))}</button>
    ${raw(fullscreenButton())}
    ${raw(can('pos') && html`<a class="button icon-only worktop-settings" href="#pos/settings" aria-label="${tr('Cashier settings')}">${raw(icon(Settings))}</a>`)}
  </div>`;
}

function fullscreenButton(): Markup {
  // Label and icon name what a press will do, while `aria-pressed` tells the present state: in
  // full screen the button reads 'Exit full screen' and is pressed.
  const on = page.posFullscreenEnabled;
  const label = tr(on ? 'Exit full screen' : 'Enter full screen');
  return html`<button type="button" class="button icon-only" data-action="toggle-fullscreen" title="${label}" aria-label="${label}" aria-pressed="${String(on)}">${raw(controlIcon(on ? 'fullscreen-exit' : 'fullscreen'))}</button>`;
}

/** A bar of tabs for the register's work screens; `attribute` carries each tab's key. */
export function referenceTabs(
  rows: readonly (readonly [key: string, label: string])[],
  active: string,
  attribute: string,
): Markup {
  // With `attribute` 'data-tab' and `active` 'open', the row ['open', 'Open'] becomes a button
  // with `data-tab="open"`, marked as current. If no key equals `active`, no tab is marked.
  // `attribute` stands where HTML expects an attribute's name, so it must be a plain one.
  const tabs = rows.map(
    ([key, label]) =>
      html`<button type="button" ${attribute}="${key}"${raw(key === active && html` class="active" aria-current="true"`)}>${tr(label)}</button>`,
  );
  return html`<nav class="tabs reference-tabs">${raw(tabs)}</nav>`;
}
