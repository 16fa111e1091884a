import { QrCode } from 'lucide';
import { html, type Markup, raw } from '../../src/shared/page/html';
import { icon } from '../../src/shared/page/icon';
import { pageHead } from './page-head';

/** For staff who make artwork: a door of its own, and the studio behind it. */
export function workspacePageMarkup(): Markup {
  return html`<!doctype html>
<html lang="en">
  ${raw(pageHead('Staff workspace · Kuvo POS', 'console', ['qr-artwork', 'qr-studio', 'staff-workspace']))}
  <body class="console-mode">
    <main id="ext-loading" class="console-door" role="status"><img src="/assets/logo.svg" alt="" width="56" height="56"><h1>Opening the workspace…</h1></main>
    <main id="ext-login" class="console-door" hidden><img src="/assets/logo.svg" alt="" width="56" height="56">
      <h1>Staff workspace</h1>
      <form id="ext-login-form" class="card">
        <label class="labelled-field"><span>Username</span><span class="field"><input name="username" autocomplete="username" autocapitalize="off" spellcheck="false" required></span></label>
        <label class="labelled-field"><span>Password</span><span class="field"><input name="password" type="password" autocomplete="current-password" required></span></label>
        <p id="ext-login-error" class="complaint" role="alert" hidden></p>
        <button class="button primary">Sign in</button></form></main>
    <div id="ext-workspace" class="ext-workspace" hidden>
      <header class="top-bar"><img src="/assets/logo.svg" alt="" width="28" height="28"><strong>Staff workspace</strong>
        <button type="button" class="button" data-ext-view="qr-studio">${raw(icon(QrCode))}QR print studio</button>
        <span id="ext-username"></span><button id="ext-logout" class="button" type="button">Sign out</button></header>
      <p id="ext-message" class="note" role="status" hidden></p>
      <section id="ext-qr-studio" hidden><div id="ext-qr-studio-host"></div></section>
    </div>
  </body>
</html>`;
}
