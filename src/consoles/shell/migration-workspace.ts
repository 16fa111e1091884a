/*
 * Relabels the page in place for a session that may only migrate, from the title and the
 * navigation to the identity card. showIdentity also serves the card of an ordinary operator.
 */
import { draw, html } from '../../shared/page/html';
import type { OperatorSession } from '../../shared/requests/service/consoles/operator';
import { $, $$ } from './markup';

/** The page as staff see it who may only move merchants' data. */
export function showMigrationWorkspace({ name = 'Migration staff' }: OperatorSession): void {
  document.title = 'DodaVIV migration · Kuvo POS';
  // Sets hidden either way, so the migration button is shown again if it was hidden before.
  for (const button of $$('.nav-button')) button.hidden = button.dataset['view'] !== 'migration';
  const brand = $<HTMLAnchorElement>('a.brand')!;
  brand.href = '/migration';
  brand.setAttribute('aria-label', 'Kuvo POS migration');
  draw($('strong', brand)!, html`KUVO POS<small>MIGRATION WORKSPACE</small>`);
  showIdentity(name, 'Migration access');
  $('#top-health-label')!.textContent = 'Migration workspace';
  $('#logout-button')!.textContent = 'Back to provider';
}

export function showIdentity(name: string, role: string): void {
  // The first two characters stand as initials: "Migration staff" gives MI.
  draw($('.identity-card')!, html`<b>${name.slice(0, 2).toUpperCase()}</b><p>${name}<small>${role}</small></p>`);
}
