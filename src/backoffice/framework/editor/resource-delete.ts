/*
 * Deletes one record in a fixed order: ask, send, leave the outlet if that is what was deleted,
 * draw the route anew. A refusal or a failed request ends it early, so the later steps run only
 * after a success. Variants skip all this and go to deleteVariant.
 */
import { leaveDeletedOutlet } from '../../../shell/account/outlet-choice';
import { toast } from '../../../shell/dialogs/notices';
import { route } from '../../../shell/navigation/router';
import { save } from '../../../shell/request/save';
import { resourceName } from '../../../shell/texts/business-texts';
import { languageText, tr } from '../../../shell/texts/language';
import { loaded } from '../lists/cells';
import { recordAddress } from './record-requests';
import type { RecordRow } from './record-row';
import { deleteVariant } from './variant-editing';

/** Asks, and deletes a record. */
export async function deleteResource(type: string, id: number): Promise<void> {
  if (type === 'variants') {
    await deleteVariant(id).catch(failure => toast(tr((failure as Error).message), 'error'));
    return;
  }
  const name = tr(resourceName(type));
  const question = languageText({
    en: `Delete this ${name}? It will be retained in the audit trail.`,
    id: `Hapus ${name} ini? Data tetap disimpan dalam jejak audit.`,
    'zh-CN': `确定删除此${name}吗？记录仍会保留在审计日志中。`,
    ko: `이 ${name}을(를) 삭제하시겠습니까? 감사 기록에는 보존됩니다.`,
    ja: `この${name}を削除しますか？監査記録には保持されます。`,
  });
  // Searches only rows that are already loaded. Without a match, or with neither name nor code,
  // filter(Boolean) drops the gap and the question stands alone.
  const row = loaded<RecordRow>(type).find(row => Number(row.id) === id);
  if (!confirm([row?.name ?? row?.['code'], question].filter(Boolean).join('\n\n'))) return;
  try {
    await save(recordAddress(type, id), { method: 'DELETE', done: tr('Record deleted.') });
  } catch (failure) {
    toast((failure as Error).message, 'error');
    return;
  }
  if (type === 'stores') leaveDeletedOutlet(id);
  void route(true);
}
