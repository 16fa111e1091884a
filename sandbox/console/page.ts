/*
 * Builds the operator console's single page, with a starting screen, a sign-in screen and the
 * console itself all in one document. Only the starting screen lacks the hidden attribute, so it
 * is what shows until a script changes that. The sidebar, the panels and the list of scripts all
 * come from NAVIGATION, so a button can't lack its panel. The fixed parts are constants made once
 * at load, while the function puts the page together on each call.
 */
import { Menu, RefreshCw } from 'lucide';
import { html, type Markup, raw } from '../../src/shared/page/html';
import { icon } from '../../src/shared/page/icon';
import { type ConsoleView, NAVIGATION } from './navigation';
import { pageHead } from './page-head';
import { migrationSheets } from './panels/migration';

/** The console's page: its three screens, of which the first shows while it starts. */
export function consolePageMarkup(): Markup {
  // All views in sidebar order, without their group names; both the scripts and the panels follow
  // this order.
  const views = Object.values(NAVIGATION).flat();
  // A view without a script adds nothing, one with a single name adds that, and one with a list
  // adds each in turn: migration adds three. date-time leads so that the views' scripts can use
  // it, and zorim ends the list so that it runs after them.
  const scripts = ['date-time', ...views.flatMap(({ script = [] }) => script), 'zorim'];
  // The Set keeps the first place of a name, so a script that two views ask for loads once, before
  // the earlier of them needs it. The migration sheets stand in main after the panels, outside any
  // one view, so that hiding a view doesn't hide them.
  return html`<!doctype html>
<html lang="en">
  ${raw(pageHead('Operator console · Kuvo POS', 'console', [...new Set(scripts)]))}
  <body class="console-mode">
    ${raw(START)}
    ${raw(SIGN_IN)}
    <div id="console-shell" class="console-shell" hidden>
      ${raw(TOP_BAR)}
      <nav id="sidebar" class="sidebar" aria-label="Views">${raw(Object.entries(NAVIGATION).map(group))}</nav>
      <main>${raw(views.map(panel))}${raw(migrationSheets)}</main>
    </div>
    <div id="toast" class="toast" role="status"></div>
  </body>
</html>`;
}

/**
 * Visible from the first paint, before the deferred scripts have run. With role status, a later
 * change to its text is announced by screen readers.
 */
const START = html`<main id="console-boot" class="console-door" role="status">
  <img src="/assets/logo.svg" alt="" width="56" height="56">
  <h1 id="console-boot-title">Opening the console…</h1>
  <p id="console-boot-message">Checking your session.</p>
</main>`;

/**
 * The recovery card has its own hidden attribute inside this hidden screen, so both must be
 * cleared before it shows. Buttons without a type submit their form; those marked type="button"
 * don't, which keeps "Forgot your password?" from sending the sign-in. The required fields only
 * stop empty input: nothing here compares the two new passwords.
 */
const SIGN_IN = html`<main id="login-shell" class="console-door" hidden>
  <img src="/assets/logo.svg" alt="" width="56" height="56">
  <h1>Operator console</h1>
  <form id="zorim-login" class="card">
    <label class="labelled-field"><span>Email or phone</span>
      <span class="field"><input id="login-username" name="username" autocomplete="username" required></span></label>
    <label class="labelled-field"><span>Password</span>
      <span class="field"><input id="login-password" name="password" type="password" autocomplete="current-password" required></span></label>
    <p id="login-error" class="complaint" role="alert"></p>
    <button id="login-button" class="button primary">Enter command center</button>
    <button id="zorim-forgot-password" class="link-button" type="button">Forgot your password?</button>
  </form>
  <section id="zorim-recovery" class="card" hidden>
    <h2 id="zorim-recovery-title"></h2>
    <p id="zorim-recovery-message" role="status"></p>
    <button id="zorim-recovery-send" class="button primary" type="button">Send recovery email</button>
    <form id="zorim-reset-form">
      <label class="labelled-field"><span>New password</span>
        <span class="field"><input name="new_password" type="password" autocomplete="new-password" required></span></label>
      <label class="labelled-field"><span>Confirm new password</span>
        <span class="field"><input name="confirm_password" type="password" autocomplete="new-password" required></span></label>
      <button class="button primary">Save new password</button>
    </form>
    <button id="zorim-recovery-back" class="link-button" type="button">Back to sign-in</button>
  </section>
  <p class="quiet">For staff of the platform. Merchants sign in at <a href="/login">their own page</a>.</p>
</main>`;

/**
 * With the evenodd rule, the strokes drawn inside the rounded square become holes in it. TOP_BAR
 * reads this constant while the module loads, so it has to stand above it.
 */
const MARK = html`<svg viewBox="0 0 48 48" aria-hidden="true"><path fill-rule="evenodd" d="M15 0h18a15 15 0 0 1 15 15v18a15 15 0 0 1-15 15H15A15 15 0 0 1 0 33V15A15 15 0 0 1 15 0Zm-2 14.5a2.75 2.75 0 0 1 5.5 0v19a2.75 2.75 0 0 1-5.5 0ZM34.2 12.6a2.75 2.75 0 0 1 0 3.9L26.7 24l7.5 7.5a2.75 2.75 0 0 1-3.9 3.9L20.9 25.95a2.75 2.75 0 0 1 0-3.9L30.3 12.6a2.75 2.75 0 0 1 3.9 0Z"/></svg>`;

/**
 * The clock and the identity card are empty until a script fills them. The buttons that show only
 * an icon carry an aria-label, as they have no text to be named by.
 */
const TOP_BAR = html`<header class="top-bar">
  <button id="mobile-menu" class="button icon-only" type="button" aria-label="Views">${raw(icon(Menu))}</button>
  <a class="brand" href="/zorim">${raw(MARK)}<strong>Kuvo POS<small>Operator console</small></strong></a>
  <p class="top-health"><i id="top-health-dot" class="dot"></i><span id="top-health-label">Kuvo Cloud</span></p>
  <time id="top-clock"></time>
  <button id="refresh-current" class="button icon-only" type="button" aria-label="Refresh this view">${raw(icon(RefreshCw))}</button>
  <div class="identity-card"></div>
  <button id="logout-button" class="button" type="button">Sign out</button>
</header>`;

/**
 * Takes one entry of NAVIGATION, its heading and its views, as Object.entries hands it over.
 */
function group([name, views]: [string, ConsoleView[]]): Markup {
  // The icon field is renamed to shape because icon is already the imported function that draws
  // it.
  const buttons = views.map(
    ({ view, label, icon: shape }) =>
      html`<button type="button" class="nav-button entry" data-view="${view}">${raw(icon(shape))}${label}</button>`,
  );
  return html`<p>${name}</p>${raw(buttons)}`;
}

/**
 * A view's section, with the same view name in data-panel that its button has in data-view.
 */
function panel({ view, label, host, script, panel: content }: ConsoleView): Markup {
  const missing = html`<div class="empty"><h1>${label}</h1><p>This view is not available yet.</p></div>`;
  // Ready markup wins, even when there is a script too, as for tenants. A script alone leaves the
  // inside empty for it to draw into, as for server, and only a view with neither gets the notice.
  const inside = content ?? (script ? undefined : missing);
  // With a host, the content goes into a div of that id: server gives an empty div called
  // zorim-server inside its section. Without one, it stands directly in the section.
  return html`<section class="view ${view}" data-panel="${view}" aria-label="${label}">${raw(
    host ? html`<div id="${host}">${raw(inside)}</div>` : inside,
  )}</section>`;
}
