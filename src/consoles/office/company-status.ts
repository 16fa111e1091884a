/*
 * Opens a dialog that changes whether a company may use the service. The company's present status
 * decides the direction, and with it the title, the note, the button and what is sent. Shutting
 * down asks for a reason; opening again asks for nothing. After a successful save the current page
 * is routed anew, so that its list shows the new status.
 */
import { html, raw } from '../../shared/page/html';
import type { SentTo } from '../../shared/requests/service';
import { sameId } from '../../shared/row-by-id';
import { fieldIn, textArea } from '../../shared/screen/fields';
import { formDialog } from '../../shared/screen/form-dialog';
import { closeModal, modal } from '../../shell/dialogs/dialogs';
import { route } from '../../shell/navigation/router';
import { save } from '../../shell/request/save';
import { languageText, tr } from '../../shell/texts/language';
import { clientCompanies } from './companies-page';

/** Shuts a company down, or opens it again. */
export async function openCompanyStatus(id: number): Promise<void> {
  const company = (await clientCompanies()).find(known => sameId(known.id, id));
  // An id that is not in the list opens no dialog.
  if (!company) return;
  const opens = company.status === 'suspended';
  const title = opens ? reactivation(company.brand_name) : shutdown(company.brand_name);
  const note = opens
    ? html`<p class="note"><strong>${tr('Company data is preserved.')}</strong> ${tr('Users will need to sign in again after reactivation.')}</p>`
    : html`<p class="note warn"><strong>${tr('This takes effect immediately.')}</strong> ${tr('Orders and company records are not deleted.')}</p>`;
  // Built in both cases, but put into the body only for a shutdown.
  const reason = textArea({
    name: 'reason',
    label: tr('Reason for shutdown'),
    required: true,
    isName: true,
    more: html`maxlength="500"`,
  });
  formDialog(
    { modal, closeModal, tr },
    {
      id: 'company-status-form',
      title: languageText(title),
      subtitle: opens
        ? tr('Company users will be able to sign in again.')
        : tr('All company sessions, POS access, public QR ordering, and media access will stop immediately.'),
      body: opens ? note : html`${raw(reason)}${raw(note)}`,
      submit: opens ? tr('Reactivate company') : tr('Shut down company'),
      // The submit button is looked up in the surrounding modal, and is coloured as dangerous when
      // it shuts a company down.
      bind: form => {
        const button = form.closest('.modal')?.querySelector('[type="submit"]');
        if (!opens) button?.classList.replace('primary', 'danger');
      },
      // The form has no reason field when a company is opened again, so an empty text is sent
      // without looking for one.
      save: form =>
        save(`/api/provider/companies/${company.id}/status`, {
          method: 'PATCH',
          fields: {
            status: opens ? 'active' : 'suspended',
            reason: opens ? '' : fieldIn(form, 'reason').value,
          } satisfies SentTo<'PATCH /api/provider/companies/{id}/status'>,
          done: opens ? tr('Company reactivated.') : tr('Company access suspended.'),
        }),
      saved: () => void route(true),
      showAnew: () => route(true),
    },
  );
}

/**
 * One title per language, with the name set where that language wants it; a single translated
 * phrase with the name appended could not do that.
 */
const reactivation = (name: string) => ({
  en: `Reactivate ${name}`,
  id: `Aktifkan kembali ${name}`,
  'zh-CN': `${name} · 恢复`,
  ko: `${name} 재활성화`,
  ja: `${name} を再有効化`,
});

/**
 * The counterpart for closing; a language added to one of the two titles belongs in the other as
 * well.
 */
const shutdown = (name: string) => ({
  en: `Shut down ${name}`,
  id: `Tutup ${name}`,
  'zh-CN': `${name} · 关停`,
  ko: `${name} 중지`,
  ja: `${name} を停止`,
});
