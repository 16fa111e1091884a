/*
 * Lets the office read and change the library behind an outlet's public screens, and add or remove
 * its posters. Everything lives in one library object on one row, so each write goes through
 * change, which lays the new fields over the present ones. Unlike a missing set of online rules, a
 * missing library is not made up: libraryOf answers not found.
 */
import type { PublicLibrary, Store } from '../../../../src/shared/records';
import { requireRight, requireStore } from '../../access';
import type { Row } from '../../demo/demo-business';
import { bodyFields, queryOf } from '../../request-body';
import { type Family, newRoutes } from '../../service';
import { notFound, ServiceError } from '../../service-error';
import { keepPicture } from '../../uploaded-pictures';

type LibraryRow = Row & { library: PublicLibrary };

const MOST_POSTERS = 10;

/** What the office puts on an outlet's public screens. The screens read the same record. */
export const screenLibrary: Family = service => {
  const { records } = service;
  const libraryOf = (store: number | undefined): LibraryRow => {
    const row = records.get<LibraryRow>('public-libraries', store ?? 0);
    if (!row) throw notFound('This outlet');
    return row;
  };
  // Merging keeps fields that a form leaves out. Lists are not merged: whoever passes posters must
  // pass the complete list.
  const change = (row: LibraryRow, fields: Partial<PublicLibrary>) =>
    records.change('public-libraries', row, { library: { ...row.library, ...fields } });
  return newRoutes()
    .get('/api/public-library', c => {
      const store = requireStore(c.var.account, queryOf(c).store_id);
      const { library } = libraryOf(store);
      // Comes after libraryOf, which has already refused an outlet without a library, so the store
      // number is taken as given here.
      const { public_id } = records.get<Store & Row>('stores', store!)!;
      return { data: { ...library, public_path: `/public-library/${public_id}` } };
    })
    .put('/api/public-library', async c => {
      requireRight(c.var.account, 'settings', 'update');
      // store_id only picks the outlet and is split off, or it would end up inside the library.
      const { store_id, ...fields } = await bodyFields(c);
      change(libraryOf(requireStore(c.var.account, store_id)), fields as Partial<PublicLibrary>);
      return {};
    })
    .post('/api/public-library/posters', async c => {
      requireRight(c.var.account, 'settings', 'update');
      const { store_id, alt_text, image } = await bodyFields(c);
      const row = libraryOf(requireStore(c.var.account, store_id));
      const { posters } = row.library;
      // Both refusals come before keepPicture, so no picture is stored for a poster that cannot be
      // added. The tenth poster is still accepted.
      if (posters.length >= MOST_POSTERS) throw new ServiceError(422, 'TOO_MANY', 'Remove a poster first.');
      if (!(image instanceof File)) throw new ServiceError(422, 'NO_PICTURE', 'Choose a picture.');
      const { id } = await keepPicture(service, image, row);
      // Only the number of the kept picture is used; the address is built anew under the path for
      // public media instead of taking the one keepPicture may give.
      const poster = { id, url: `/public-library-media/${id}`, alt_text: String(alt_text ?? '') };
      change(row, { posters: [...posters, poster] });
      c.status(201);
      return {};
    })
    .delete('/api/public-library/posters/:id{\\d+}', c => {
      const { account } = c.var;
      requireRight(account, 'settings', 'update');
      const id = Number(c.req.param('id'));
      // The path names a poster but no outlet, so the libraries of the account's own outlets are
      // searched. A poster of any other outlet is not found.
      const own = records.list<LibraryRow>('public-libraries', { store: account.stores.map(store => store.id) });
      const row = own.find(({ library }) => library.posters.some(poster => poster.id === id));
      if (!row) throw notFound('This poster');
      // The poster leaves the list; this handler does nothing to the picture itself.
      change(row, { posters: row.library.posters.filter(poster => poster.id !== id) });
      return c.body(null, 204);
    });
};
