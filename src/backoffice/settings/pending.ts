import { framework } from '../../subsystems';

/** The platform's clients aren't listed yet. */
export const renderTeam = (force = false): Promise<unknown> => framework.renderResourceSection('team', force);
