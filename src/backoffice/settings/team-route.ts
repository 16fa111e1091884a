import { consoles, framework } from '../../subsystems';

/** The people and outlets of a company; the platform's staff see their clients first. */
export function renderTeam(force = false): Promise<unknown> {
  if (framework.openTab('team') === 'companies') return consoles.renderProviderCompanies(force);
  return framework.renderResourceSection('team', force);
}
