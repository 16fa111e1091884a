import { namedToast } from '../../../shell/dialogs/notices';
import { state } from '../../../shell/state';
import { trAbout } from '../../../shell/texts/language';
import { editCartItem } from '../../catalog/edit-cart-item';
import { mustChooseAgain } from '../../catalog/gone-choices';

/**
 * The office may have taken something off the menu that stands on the ticket. Nobody but the cashier says what the guest
 * gets instead: the first such line opens.
 */
export function asksToChooseAgain(): boolean {
  const data = state.posData;
  const index = data ? state.cart.findIndex(line => mustChooseAgain(line, data)) : -1;
  if (index < 0) return false;
  void editCartItem(index);
  const { name } = state.cart[index]!;
  namedToast(trAbout(name, 'The menu has changed. Choose again, or remove it: {x}'), 'error');
  return true;
}
