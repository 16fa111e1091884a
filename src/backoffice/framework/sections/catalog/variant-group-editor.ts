/*
 * Opens a dialog that adds a variant group, or edits the one passed in, and then makes it the
 * chosen group of the variants filter. The form is read into a record for the screen's store, the
 * saver sends it, and saved changes the filter before the page is routed anew.
 */
import { html, raw } from '../../../../shared/page/html';
import type { ReplyTo, SentTo } from '../../../../shared/requests/service';
import { fieldIn, textField } from '../../../../shared/screen/fields';
import { formDialog } from '../../../../shared/screen/form-dialog';
import { recordSaver, sendBy } from '../../../../shared/screen/record-saver';
import { route } from '../../../../shell/navigation/router';
import { api } from '../../../../shell/request/request';
import { beginCacheGeneration } from '../../../../shell/request/request-cache';
import { services } from '../../../../shell/services';
import { tr } from '../../../../shell/texts/language';
import type { NamedVariantGroup } from '../../../catalog/catalog-records';
import type { CatalogScreen } from './catalog-screen';

/** Names a group of variants, which then is the one that is shown. */
export function openVariantGroupEditor({ storeId, filter, groups }: CatalogScreen, group?: NamedVariantGroup): void {
  // Only the name is required; both fields start empty when a group is added.
  const field = (name: 'name' | 'bilingual_name', label: string, longest: number) =>
    textField({
      name,
      label: tr(label),
      value: group?.[name] ?? '',
      required: name === 'name',
      isName: true,
      more: html`maxlength="${longest}"`,
    });
  formDialog(services, {
    title: tr(group ? 'Edit variant group' : 'Add variant group'),
    subtitle: tr('Variant groups organize choices across items; each item keeps its own values and prices.'),
    body: html`${raw([field('name', 'Group name', 80), field('bilingual_name', 'Bilingual name', 120)])}`,
    submit: tr('Save'),
    saver: form =>
      recordSaver<NamedVariantGroup, SentTo<'POST /api/variant-groups'>>(form, {
        stored: group,
        known: groups,
        url: '/api/variant-groups',
        send: sendBy(api),
        // Asks the server directly, as the groups known to the screen date from before the save.
        list: async () =>
          (await api<ReplyTo<'GET /api/variant-groups'>>(`/api/variant-groups?store_id=${storeId}`)).data,
        read(form: HTMLFormElement) {
          // The values come back in the order of the keys, which has to match the names on the
          // left. Trimmed, a name of blanks alone becomes empty.
          const [name, bilingual_name] = ['name', 'bilingual_name'].map(key => fieldIn(form, key).value.trim());
          return { store_id: Number(storeId), name, bilingual_name };
        },
      }),
    saved({ id, name }: NamedVariantGroup) {
      // The filter holds the id as text, like the values of its selects.
      Object.assign(filter, { variantGroup: String(id), variantGroupName: name });
      // Comes before the route, so that it doesn't meet lists cached before the group was saved.
      beginCacheGeneration();
      void route(true);
    },
  });
}
