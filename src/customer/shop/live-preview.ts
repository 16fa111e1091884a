/*
 * Lets a page in preview mode take on profile changes that arrive as window messages. Each one is
 * kept as pending, even before the menu is loaded; once it is, the change is merged into it and
 * the branding is applied again.
 */
import type { CustomerMenuProfile } from '../../shared/records';
import { state } from '../frame/menu-state';
import { visit } from '../frame/visit';
import { applyCustomerBranding } from './shop-branding';

const LANGUAGES = ['en', 'id', 'zh-CN', 'ko', 'ja'];

interface PreviewMessage {
  type?: string;
  profile?: Partial<CustomerMenuProfile>;
  language?: string;
}

/** While the office changes the outlet's face, it shows this page and sends it each change. */
export function followLivePreview(): void {
  addEventListener('message', ({ origin, data }: MessageEvent<PreviewMessage | null>) => {
    if (!visit.previewMode || origin !== location.origin) return;
    if (data?.type !== 'zavpos:customer-menu-preview' || !data.profile) return;
    state.pendingPreviewProfile = { ...data.profile };
    if (data.language && LANGUAGES.includes(data.language)) globalThis.VezERIR18a?.setLanguage(data.language);
    if (!state.data) return;
    // Fields that the message leaves out keep their present values.
    state.data = { ...state.data, customer_menu: { ...state.data.customer_menu, ...data.profile } };
    applyCustomerBranding(state.data);
  });
}
