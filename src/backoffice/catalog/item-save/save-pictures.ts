/*
 * Brings the stored pictures of an item or combo in line with its form: removed ones are deleted
 * in one request, then new files are uploaded one by one. The ids known so far and the file of an
 * unanswered upload stay on the edit, so a later call first finds out whether that file arrived.
 */
import { isRefusal } from '../../../shared/requests/refusal';
import type { ReplyTo, SentTo } from '../../../shared/requests/service';
import { api } from '../../../shell/request/request';
import type { ProductPicture } from '../catalog-records';
import { dataOf } from '../item-relations';

/** An item or a combo whose pictures are saved. */
export interface PicturesEdit {
  readonly type: string;
  id: number | null;
  readonly pictureIds: Set<number>;
  /** The upload that got no answer. */
  lost: { picture?: File };
}

/** Deletes and uploads pictures, one after the other. */
export async function savePictures(form: HTMLFormElement, edit: PicturesEdit): Promise<void> {
  const pictures = globalThis.NalvoItemPictures!;
  const address = `/api/${edit.type}/${edit.id}/images`;
  const image_ids = pictures.snapshot(form)?.removedIds ?? [];
  if (image_ids.length) {
    await api(address, {
      method: 'DELETE',
      body: JSON.stringify({ image_ids } satisfies SentTo<'DELETE /api/{type}/{id}/images'>),
    });
    pictures.deleted(form);
  }
  const take = (file: File, picture: ProductPicture) => {
    edit.pictureIds.add(Number(picture.id));
    pictures.uploaded(form, file, picture);
    delete edit.lost.picture;
  };
  // A stored id outside pictureIds is taken for the lost upload: with 4 and 5 known and 4, 5 and 6
  // stored, picture 6 gets the file.
  if (edit.lost.picture) {
    const stored = await dataOf<'GET /api/{type}/{id}/images'>(address);
    const arrived = stored.find(({ id }) => !edit.pictureIds.has(Number(id)));
    if (arrived) take(edit.lost.picture, arrived);
  }
  for (const file of pictures.snapshot(form)?.files ?? []) {
    const body = new FormData();
    body.append('image', file);
    try {
      const { data } = await api<ReplyTo<'POST /api/media/{kind}/{id}'>>(
        `/api/media/${edit.type === 'combos' ? 'combo' : 'item'}/${edit.id}`,
        { method: 'POST', body },
      );
      take(file, data);
    } catch (failure) {
      // A refusal is an answer; after other failures the file may be stored.
      if (!isRefusal(failure)) edit.lost.picture = file;
      throw failure;
    }
  }
}
