import { toast } from '../../shell/dialogs/notices';
import { resource } from '../../shell/request/request-cache';
import { openInventoryMovement } from './inventory-movement';

/** Records a movement of an ingredient; "new" begins with the first one. */
export async function moveIngredient(id: string): Promise<void> {
  const ingredient = id === 'new' ? (await resource('ingredients'))[0]?.id : Number(id);
  if (ingredient) await openInventoryMovement(ingredient);
  else toast('Add an ingredient first.', 'error');
}
