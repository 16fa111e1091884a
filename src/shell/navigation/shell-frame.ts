/*
 * Builds the static markup of the application shell as one string of nested templates, without
 * touching the document or reading any state. The outer frame turns menu data into groups and
 * links, then sets the top bar and the provider bar above an empty main element. Names, outlet
 * options, clock and counts start out empty or hidden, so other code has to fill them once the
 * markup is in the page. That code finds its places by id, class and data attribute, which makes
 * these a contract with the rest of the shell.
 */
import { Bell, BookOpen, ChevronDown, LayoutGrid, Menu, RefreshCw, Store, X } from 'lucide';
import { html, type Markup, raw } from '../../shared/page/html';
import { icon } from '../../shared/page/icon';
import { LANGUAGES, languageOption } from '../account/sign-in-screen';
import { LEGACY_MENU, MAIN_MENU, type MenuGroup, type MenuLink } from './navigation-menu';

/** What stands in the application shell: navigation, top bar and the host of every screen. */
export function shellFrame(): Markup {
  // The router draws each screen into #main-content and focuses it from script, which a main
  // element only accepts with its tabindex of -1. Both navs bear the class main-nav, by which
  // wirePage looks up one element for its click listener, so the main menu has to stay ahead of
  // the legacy one.
  return html`
    <aside id="sidebar" class="sidebar">
      <div class="sidebar-head">
        <a class="brand" href="#dashboard" aria-label="Kuvo POS dashboard"><img src="/assets/logo.svg" alt="" width="34" height="34">Kuvo POS</a>
        <button type="button" id="close-nav" class="button plain icon-only" aria-label="Close navigation">${raw(icon(X))}</button>
      </div>
      <nav class="main-nav vorn-nav" aria-label="Main navigation">
        ${raw(MAIN_MENU.map(entry => ('links' in entry ? menuGroup(entry) : menuLink(entry))))}
      </nav>
      <nav class="main-nav legacy-nav" aria-hidden="true" hidden>${raw(LEGACY_MENU.map(menuLink))}</nav>
      <a class="button register-link" href="/app#pos">${raw(icon(LayoutGrid))}<span>Cashier</span></a>
      <button type="button" id="user-menu" class="user-chip">
        <span id="user-avatar" class="user-avatar" data-no-translate></span>
        <span class="user-lines">
          <strong id="user-name" data-no-translate></strong>
          <span id="user-role" class="quiet"></span>
        </span>
      </button>
    </aside>
    <div id="nav-scrim" class="nav-scrim" aria-hidden="true"></div>
    <div class="shell-stage">
      ${raw(topBar())}
      ${raw(operatorBar())}
      <main id="main-content" class="main-content" tabindex="-1"></main>
    </div>`;
}

/**
 * Takes the menu entries that have `links`; the browser itself opens and closes the details
 * element, and `group.open` only sets how it starts.
 */
function menuGroup(group: MenuGroup): Markup {
  return html`<details class="nav-group"${raw(group.open && html` open`)}>
    <summary>${raw(menuIcon(group.icon))}<span>${group.label}</span>${raw(icon(ChevronDown))}</summary>
    <div>${raw(group.links.map(menuLink))}</div>
  </details>`;
}

/**
 * Also handed straight to `map`, which passes index and array as well, so a second parameter here
 * would receive the index.
 */
function menuLink(link: MenuLink): Markup {
  // "#classic/qr-code" gives route "classic" and view "qr-code"; "/app#pos" gives "pos" and no
  // view. An address without "#" leaves both undefined.
  const [route, view] = link.address.split('#')[1]?.split('/') ?? [];
  const settings = {
    id: link.id,
    'data-route': route,
    'data-menu-key': link.menuKey,
    'data-open-tab': link.tab,
    'data-bookkeeping-view': link.bookkeepingView,
    'data-classic-view': route === 'classic' ? view : undefined,
  };
  // Undefined and empty values become false instead of an attribute, so a link carries only what
  // applies to it. That matters for data-open-tab: wirePage's click handler passes over links that
  // have it.
  const attributes = Object.entries(settings).map(([name, value]) => !!value && html` ${name}="${value}"`);
  const label = html`<span${raw(!!link.labelId && html` id="${link.labelId}"`)}>${link.label}</span>`;
  return html`<a href="${link.address}"${raw(attributes)}${raw(link.hidden && html` hidden`)}>${raw(!!link.icon && menuIcon(link.icon))}${raw(label)}</a>`;
}

/**
 * Leaves the span empty and merely names the icon, unlike `icon(...)`, whose markup goes in
 * directly.
 */
function menuIcon(name: string): Markup {
  return html`<span class="nav-icon" data-navigation-icon="${name}" aria-hidden="true"></span>`;
}

/**
 * The language options take the first and third items of each LANGUAGES entry, code and short
 * label, and skip the second.
 */
function topBar(): Markup {
  return html`<header class="topbar">
    <div>
      <button type="button" id="open-nav" class="button icon-only" aria-label="Open navigation">${raw(icon(Menu))}</button>
      <label id="store-switcher-wrap" class="field store-switcher">
        ${raw(icon(Store))}
        <select id="store-switcher" aria-label="Current store" data-no-translate></select>
        <span class="status-dot" aria-hidden="true"></span>
      </label>
    </div>
    <div>
      <span id="clock" class="quiet" data-no-translate></span>
      <button type="button" id="zav-guide-button" class="button" aria-label="Open Kuvo POS Help Center" hidden>${raw(icon(BookOpen))}<span>Kuvo POS Guide</span></button>
      <button type="button" id="refresh-button" class="button icon-only" aria-label="Refresh">${raw(icon(RefreshCw))}</button>
      <button type="button" id="notification-button" class="button icon-only" aria-label="Notifications">${raw(icon(Bell))}<span class="count-badge" data-no-translate hidden></span></button>
      <span class="field"><select class="language-switcher" aria-label="Language">
        ${raw(LANGUAGES.map(([code, , short]) => languageOption(code, short)))}
      </select></span>
    </div>
  </header>`;
}

/**
 * Starts hidden, with role and client name blank, so whoever reveals it must fill in both.
 */
function operatorBar(): Markup {
  return html`<section id="provider-context-bar" class="provider-context-bar" hidden>
    <span class="badge accent">Kuvo POS Provider</span>
    <strong id="provider-context-role"></strong>
    <span>Managing client: <strong id="provider-client-name" data-no-translate></strong></span>
    <span class="quiet">This account is not an employee of the client company.</span>
    <a class="provider-console-link" href="/provider-operations.html">Provider operations</a>
  </section>`;
}
