import { noteOpening } from '../../../shell/dialogs/dialogs';
import { route } from '../../../shell/navigation/router';
import { beginCacheGeneration } from '../../../shell/request/request-cache';
import { services } from '../../../shell/services';
import { state } from '../../../shell/state';
import { loadResourceEditorModule } from '../module-loader';

async function sharedVariants() {
  await loadResourceEditorModule({
    name: 'NalvoSharedVariants',
    file: 'shared-variants.js',
    methods: ['open', 'remove'],
  });
  return globalThis.NalvoSharedVariants!;
}

function onSaved(): Promise<unknown> {
  beginCacheGeneration();
  return route(true);
}

/** Opens a row of the variants' list, or a new variant in the group that is shown. */
export async function openVariant(id: number | null): Promise<void> {
  const isCurrent = noteOpening();
  const { storeId, catalogFilters } = state;
  const groupName = catalogFilters[`${storeId}:variants`]?.variantGroupName ?? '';
  const { open } = await sharedVariants();
  await open({ ...services, id, storeId: storeId!, groupName, onSaved, isCurrent });
}

/** Asks, and deletes a variant from all items that have it. */
export async function deleteVariant(id: number): Promise<void> {
  const { remove } = await sharedVariants();
  await remove({ ...services, id, onSaved });
}
