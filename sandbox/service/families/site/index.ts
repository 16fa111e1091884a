import type { Subsystem } from '../../subsystem';
import { demoPictures } from './demo-pictures';
import { health } from './health';
import { mapTiles } from './map-tiles';

/** What everybody may ask of the service. */
export const site: Subsystem = {
  open: [health, demoPictures, mapTiles],
};
