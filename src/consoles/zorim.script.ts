/*
 * Wires up the console page and then starts it. The view is taken from the address and the
 * session-end handler is registered before boot, which comes last so that it finds the listeners
 * in place. Events on the document let other scripts end the session without importing it.
 */
import { bindMigrationCenter } from '../migration/center/center';
import { bindDoku } from './admin/payment-gateway';
import { bindDatabase } from './database/database-browser';
import { bindDatabaseExports } from './database/database-exports';
import { bindSqlConsole } from './database/sql-console';
import { loadAnalytics } from './monitoring/analytics';
import { bindLogs } from './monitoring/request-logs';
import { $, $$ } from './shell/markup';
import { onSessionEnd } from './shell/request';
import { boot, forgetSession, sessionEnded, signIn, signOut } from './shell/session';
import { state } from './shell/state';
import { switchView } from './shell/view-switch';
import { viewOfAddress } from './shell/views';

state.view = viewOfAddress(location);
onSessionEnd(sessionEnded);
bindLogs();
bindMigrationCenter();
bindDoku();
bindDatabase();
bindSqlConsole();
bindDatabaseExports();
$('#analytics-range')!.addEventListener('change', loadAnalytics);

for (const button of $$('.nav-button')) button.addEventListener('click', () => switchView(button.dataset['view']!));
const sidebar = $('#sidebar')!;
$('#mobile-menu')!.addEventListener('click', () => sidebar.classList.toggle('open'));
// The menu button is excepted because its click bubbles up to here after it has toggled the
// sidebar, and would close what it had just opened.
document.addEventListener('click', ({ target }) => {
  if (!(target as Element).closest('#sidebar, #mobile-menu')) sidebar.classList.remove('open');
});
document.addEventListener('keydown', ({ key }) => {
  if (key === 'Escape') sidebar.classList.remove('open');
});
$('#refresh-current')!.addEventListener('click', () => switchView(state.view));
$('#logout-button')!.addEventListener('click', signOut);
$('#zorim-login')!.addEventListener('submit', event => {
  event.preventDefault();
  signIn();
});

for (const event of ['kuvo-qr-auth-required', 'kuvo-server-auth-required'])
  document.addEventListener(event, sessionEnded);
// Wrapped because forgetSession takes a message first, and would otherwise be handed the event.
document.addEventListener('kuvo-zorim-account-recovery', () => forgetSession());
document.addEventListener('kuvo-zorim-account-signed-out', event =>
  forgetSession((event as CustomEvent<{ message?: string } | null>).detail?.message),
);

boot();
