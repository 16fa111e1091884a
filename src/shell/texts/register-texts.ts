import { languageText, tr } from './language';

/** For people who may look at the register's settings but not change them. */
export function posSettingsText(): string {
  return languageText({
    en: 'View settings · Admin PIN required to make changes',
    id: 'Lihat pengaturan · PIN admin diperlukan untuk mengubah',
    'zh-CN': '查看设置 · 修改需要管理员 PIN',
  });
}

export function cashierDataRefreshLabel(busy: boolean): string {
  if (!busy) return tr('Data update');
  return languageText({ en: 'Updating data…', id: 'Memperbarui data…', 'zh-CN': '正在更新数据…' });
}
