import type { Subsystem } from '../../subsystem';
import { demoPictures } from './demo-pictures';
import { health } from './health';
import { landingPages } from './landing-pages';
import { mapTiles } from './map-tiles';
import { openApi } from './open-api';

/** What everybody may ask of the service. */
export const site: Subsystem = {
  open: [health, demoPictures, mapTiles, landingPages, openApi],
};
