import type { PosData } from '../../shared/records';
import { state } from '../../shell/state';
import { offline } from '../../subsystems';
import { floorAlone, floorBeforeRest } from './floor-data';
import { startFloorReads } from './floor-reads';
import { fullData } from './full-data';
import { type Access, beginLoad } from './load';
import { ordersViewData } from './orders-view-data';

/**
 * The register's data of the current outlet: from the device while the register works from there, else from the
 * service. For a view that opens (`viewNavigation`) it comes in the order in which the view needs it; null when nobody
 * waits any more. With `preserveSettingsDraft` it is the whole of it, for the device to keep.
 */
export async function posData(
  force = false,
  preserveSettingsDraft = false,
  navigationOptions: Access = null,
  viewNavigation = false,
  signal: AbortSignal | null = null,
): Promise<PosData | null> {
  if (state.offlineMode.active || offline.localFirstEnabled()) return offline.offlinePosData();
  const load = beginLoad({
    force,
    download: preserveSettingsDraft,
    access: navigationOptions,
    opensView: viewNavigation,
    signal,
  });
  const floor = startFloorReads(load);
  if (load.ordersAlone) return ordersViewData(load, floor);
  if (load.floorAlone) {
    const data = await floorAlone(load, floor);
    if (data !== undefined) return data;
  }
  const rest = fullData(load, floor);
  return load.floorFirst ? floorBeforeRest(load, floor, rest) : rest;
}
