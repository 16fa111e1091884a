/*
 * Opens the dialog in which a record is made or changed. Types with an editor of their own are
 * handed on; for the others the record is read, drawn as a form and wired to checks, saving and
 * what follows. One RecordEdit passes through all these steps and is changed on the way: saving
 * fills id and perhaps pin, and finish uses them. Its record stays as it was at the opening, so a
 * missing record.id means new even after the save.
 */
import { html, raw } from '../../../shared/page/html';
import { formDialog } from '../../../shared/screen/form-dialog';
import { currentCompany, currentStore } from '../../../shell/current-outlet';
import { noteDialog, noteOpening } from '../../../shell/dialogs/dialogs';
import { toast, withBackofficeLoading } from '../../../shell/dialogs/notices';
import { route } from '../../../shell/navigation/router';
import { can } from '../../../shell/permissions';
import { services } from '../../../shell/services';
import { state } from '../../../shell/state';
import { resourceName } from '../../../shell/texts/business-texts';
import { tr, trAbout } from '../../../shell/texts/language';
import { titleCase } from '../../../shell/texts/name-text';
import { loyalty, products, settings, workspace } from '../../../subsystems';
import { tableManagementContext } from '../store-operations';
import { bindPicture } from './form-field-cards';
import { fieldHtml } from './form-fields';
import { readForm } from './record-body';
import type { RecordEdit } from './record-edit';
import { readRecordEdit } from './record-reads';
import { savingRecord } from './record-requests';
import { recordSteps } from './record-steps';
import { saveRecord, tooManyPictures } from './resource-save';
import { translationsCard } from './translations-card';
import { openVariant } from './variant-editing';

const DRAWERS = ['ingredients', 'suppliers', 'toppings', 'topping-categories'];

/** Opens a record in its dialog; without an id, a new one. Somebody who has gone elsewhere meanwhile sees nothing of it. */
export function openResourceModal(type: string, id: number | null = null, mode?: string): Promise<void> {
  // Taken before anything is awaited, so that it marks the moment of the request and not the end
  // of the reading.
  const isCurrent = noteOpening();
  return withBackofficeLoading(() => loadResourceModal(type, id, mode, isCurrent));
}

async function loadResourceModal(
  type: string,
  id: number | null,
  mode: string | undefined,
  isCurrent: () => boolean,
): Promise<void> {
  if (type === 'items') return products.openItemEditor(id);
  if (type === 'variants') return openVariant(id);
  if (type === 'combos') return products.openComboEditor(id);
  // Only a new reservation on the register goes this way; an existing one, or a new one on another
  // screen, falls through to the general form.
  if (type === 'reservations' && id === null && state.route === 'pos') return workspace.openPosReservation();
  if (type === 'tables') return globalThis.NalvoTableManagement!.openTable(tableManagementContext(), id);
  // What its guests can order is set in a form of its own.
  if (type === 'table-groups' && mode !== 'advanced')
    return globalThis.NalvoTableManagement!.openArea(tableManagementContext(), id);
  if (type === 'vouchers') return loyalty.openVoucherEditor(id);
  const edit = await readRecordEdit(type, id, mode);
  // Reading takes time. If something else has taken the screen since, the result is dropped
  // without a word; a failed read still rejects.
  if (isCurrent()) drawDialog(edit);
}

function drawDialog(edit: RecordEdit): void {
  const { type, record, fields, rows } = edit;
  const steps = recordSteps[type];
  formDialog(services, {
    id: 'resource-form',
    title: titleOf(edit),
    subtitle: subtitleOf(edit),
    drawer: DRAWERS.includes(type),
    beside: true,
    body: html`${raw(fields.map(field => fieldHtml(field, record, rows)))}${raw(translationsCard(edit))}${raw(steps?.sections?.(edit))}`,
    submit: tr(type === 'fees' ? 'Save' : 'Save changes'),
    bind(form) {
      form.dataset['resourceType'] = type;
      form.closest('.modal')!.querySelector('[type="submit"]')!.id = 'save-resource';
      globalThis.NalvoMemberPhone?.mount(form);
      globalThis.NalvoFeeEditor?.mount(form);
      bindPicture(form);
      steps?.bind?.(form, edit);
    },
    // The first message wins: the number of pictures is looked at before the type's own rules, and
    // the save goes on only when neither objects.
    check: form => tooManyPictures(form) ?? steps?.check?.(form, edit),
    saver(form) {
      // Made once for the form and not at each press, so that a second press goes on with the same
      // saver. One made inside the returned function would know nothing of an earlier attempt
      // whose reply was lost.
      const send = savingRecord(form, edit, { read: form => readForm(form, edit) });
      return async () => {
        await saveRecord(form, edit, send);
        return form.isConnected;
      };
    },
    saved(wasOpen) {
      if (wasOpen) finish(edit).catch(failure => toast((failure as Error).message, 'error'));
    },
    // A function, since the answer changes while the dialog is open: saveRecord raises the flag
    // before it sends and lowers it after the last picture. A plain value would be fixed when the
    // dialog is drawn.
    isHalfSaved: () => edit.isHalfSaved,
    // New members are made on the register as well.
    showAnew: () => route(true),
  });
}

function titleOf({ type, record, isTax }: RecordEdit): string {
  const isNew = record.id === undefined;
  if (isTax) return tr(isNew ? 'Taxes' : 'Edit Tax');
  return trAbout(() => tr(resourceName(type)), isNew ? 'Add {x}' : 'Edit {x}');
}

function subtitleOf({ type, record, isTax }: RecordEdit): string {
  if (record.id !== undefined) return tr('Changes are timestamped and added to the audit trail.');
  const place = currentStore()?.name || currentCompany()?.brand_name || '';
  const kind = tr(isTax ? 'tax' : resourceName(type));
  // The name goes in through a function because replace gives signs such as $& in a plain string a
  // meaning of their own.
  return trAbout(kind, 'Create a new {x} for {y}.').replace('{y}', () => place);
}

/**
 * Runs after the save, so id is filled even for a new record, and id! below relies on that.
 */
async function finish({ type, record, id, isTax, pin }: RecordEdit): Promise<void> {
  toast(isTax ? tr('Tax saved.') : trAbout(titleCase(resourceName(type)), '{x} saved.'));
  const isNewAtRegister = type === 'members' && record.id === undefined && state.route === 'pos';
  // Noted before the waiting below, and asked again after it: the wallet must not open over
  // something the user has turned to meanwhile.
  const stillHere = noteDialog();
  if (pin) settings.showPin(pin.name, pin.code);
  // What is pressed next is meant for the new member.
  await (isNewAtRegister ? workspace.refreshMemberActions(id!) : route(true));
  if (isNewAtRegister && stillHere() && can('members', 'update')) await loyalty.openMemberWallet(id!);
}
