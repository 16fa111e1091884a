/*
 * Asks the server for the existing group names, then puts a small form in place of the variant
 * choice. The sent variant joins `choices.definitions`, the list from which the choice draws its
 * boxes. Both ways out lead back through `choices.open`: cancelling with the ticks as they were,
 * saving with the new key added to them. The ticks have to be handed along because opening this
 * dialog closes the one that held them.
 */
import { definitionSender } from '../../../shared/catalog/variant-definitions';
import { html, raw } from '../../../shared/page/html';
import type { ReplyTo } from '../../../shared/requests/service';
import { fieldIn, selectField, textField } from '../../../shared/screen/fields';
import type { VariantDefinition } from '../catalog-records';
import type { VariantChoices } from './variant-choices';

/** Makes a variant that every item can use, and leads back to the choice with it ticked. */
export async function openNewVariant(
  choices: VariantChoices,
  button: HTMLButtonElement,
  ticked: ReadonlySet<string>,
): Promise<void> {
  const { text, pickers, api, storeId, onError } = choices.drawer;
  button.disabled = true;
  let groups: string[];
  try {
    const { data } = await api<ReplyTo<'GET /api/variant-groups'>>(`/api/variant-groups?store_id=${storeId}`);
    // Several variants share a group, so each name is offered once.
    groups = [...new Set(data.map(({ name }) => name))];
  } catch (failure) {
    button.disabled = false;
    onError((failure as Error).message);
    return;
  }
  // Somebody has closed the choice meanwhile.
  if (!button.isConnected) return;

  const longest = html`maxlength="120"`;
  const body = html`<form class="form" novalidate>
    ${raw(textField({ name: 'name', label: text('Variant name'), required: true, more: longest }))}
    ${raw(textField({ name: 'bilingual_name', label: text('Bilingual name'), more: longest }))}
    ${raw(
      selectField({ name: 'group_name', label: text('Category') }, [
        { value: '', label: text('Category') },
        ...groups.map(name => ({ value: name, label: name, isName: true })),
      ]),
    )}
  </form>`;
  // Rows with a negative id are handed to the sender with the sign turned back, −7 as 7.
  const known = choices.definitions.filter(({ id }) => id < 0).map(row => ({ ...row, id: -row.id }));
  const send = definitionSender(api, storeId, known);
  let made: VariantDefinition | undefined;
  const create = async (root: HTMLElement) => {
    const form = root.querySelector('form')!;
    const value = (name: string) => fieldIn(form, name).value.trim();
    // The throw keeps the dialog open, since the picker closes only after `create` has succeeded.
    if (!value('name')) {
      fieldIn(form, 'name').focus();
      throw new Error(text('Variant name is required.'));
    }
    const variant = { name: value('name'), bilingual_name: value('bilingual_name'), group_name: value('group_name') };
    const data = (await send(variant)) as VariantDefinition;
    // An answer with id 7 is kept as id −7 with `shared_variant_id` 7. Its key is then `s:7`, the
    // one that `onApplied` ticks.
    made = { ...data, id: -data.id, shared_variant_id: data.id, general_price: null };
    choices.definitions.push(made);
  };
  pickers.open(text('Variant'), body, create, {
    reference: true,
    isForm: true,
    apply: text('Save'),
    onCancel: () => choices.open(ticked),
    onApplied: () => choices.open(new Set([...ticked, `s:${made!.shared_variant_id}`])),
  });
}
