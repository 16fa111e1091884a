/*
 * Builds the form for a credit account, reads it back into a record, and hands both to the shared
 * dialog and its record saver. The same dialog makes a new account or changes a given one,
 * depending on whether an account is passed. The form adapts while it is open: the type decides
 * which name fields show, and members are read when the advanced part is first opened. After a
 * save or a deletion, tellSaved announces it and has the page read everything anew.
 */
import { html, type Markup, raw } from '../../../shared/page/html';
import type { Member, ReceivableAccount } from '../../../shared/records';
import type { ReplyTo, SentTo } from '../../../shared/requests/service';
import {
  amountIn,
  type Choice,
  choiceField,
  fieldIn,
  moneyField,
  selectField,
  textArea,
  textField,
} from '../../../shared/screen/fields';
import { type Complaint, formDialog } from '../../../shared/screen/form-dialog';
import { recordSaver, sendBy } from '../../../shared/screen/record-saver';
import type { CreditSalesWorkspace } from './credit-sales-context';

/** Opens the dialog in which an account is made, changed and deleted. */
export function editor(workspace: CreditSalesWorkspace, account?: ReceivableAccount): void {
  const { context, tr } = workspace;
  const { api, canCreate, canUpdate, canDelete, storeId } = context;
  // Makes statement replies that are still on their way count as outdated. It rises even when the
  // dialog is then refused.
  workspace.requestSequence += 1;
  // Changing and creating are separate rights; without the one that applies, nothing opens.
  if (account ? !canUpdate : !canCreate) return;
  // A missing account or count gives NaN, which is not above 0 and so counts as no history.
  // Deletion is offered only when this is false and the right to delete is there.
  const hasHistory = Number(account?.transaction_count) > 0;
  formDialog(
    { ...context, tr },
    {
      title: tr('Credit Sales'),
      body: accountForm(workspace, account, hasHistory),
      submit: tr('Save'),
      busy: tr('Saving…'),
      deletion: !!account &&
        canDelete &&
        !hasHistory && {
          label: tr('Delete'),
          question: {
            title: tr('Delete this empty account?'),
            text: `${account.name}. ${tr('Only empty accounts can be deleted.')}`,
            yes: tr('Delete account'),
            no: tr('Keep this account'),
          },
          send: () => api(`/api/receivables/${account.id}`, { method: 'DELETE' }),
          deleted: () => tellSaved(workspace, 'Account deleted.'),
        },
      bind(form) {
        followType(workspace, form);
        offerMembers(workspace, form);
      },
      check: wrongLimit,
      saver: form =>
        recordSaver<ReceivableAccount, SentTo<'POST /api/receivables'>>(form, {
          stored: account,
          known: workspace.list.accounts,
          read: accountIn,
          url: '/api/receivables',
          // The outlet isn't a field of the form, so it is added to whatever the saver sends.
          send: (url, method, fields) => sendBy(api)(url, method, { ...fields, store_id: storeId }),
          async list() {
            const url = `/api/receivables?store_id=${storeId}`;
            // Bypasses the browser's cache: an old list would not show an account that has just
            // been stored.
            return (await api<ReplyTo<'GET /api/receivables'>>(url, { cache: 'no-store' })).data.accounts;
          },
        }),
      saved: () => void tellSaved(workspace, 'Account saved.'),
    },
  );

  // An empty limit passes, since Number('') is 0, and is later stored as null for unlimited. A
  // negative amount or one that can't be read as a number is refused, because NaN >= 0 is false
  // too.
  function wrongLimit(form: HTMLFormElement): Complaint | null {
    const limit = Number(amountIn(fieldIn(form, 'credit_limit')));
    return limit >= 0 ? null : { field: 'credit_limit', message: tr('Enter {x} or more.').replace('{x}', '0') };
  }
}

/** What follows every write, as long as its screen is there. */
export async function tellSaved({ context, tr }: CreditSalesWorkspace, done: string): Promise<void> {
  // The write has happened, but its screen is gone: neither a message nor a new reading belongs on
  // the one that replaced it.
  if (!context.isCurrent()) return;
  context.toast(tr(done));
  try {
    await context.onSaved();
  } catch (failure) {
    // The record is stored by now. A failure to read again is only told, not thrown, so that it
    // doesn't look like a failed save.
    if (context.isCurrent()) context.toast((failure as Error).message, 'error');
  }
}

function accountForm({ tr }: CreditSalesWorkspace, account?: ReceivableAccount, hasHistory = false): Markup {
  // New accounts start as business ones, while a stored account without a type is shown as a
  // personal one.
  const type = account ? (account.account_type ?? 'individual') : 'business';
  const types = [
    { value: 'business', label: tr('Business') },
    { value: 'individual', label: tr('Personal') },
  ];
  // The labels come from the values by raising the first letter, "suspended" to "Suspended",
  // before they are translated.
  const statuses = ['active', 'suspended', 'closed'].map(value => ({
    value,
    label: tr(value.replace(/^./, first => first.toUpperCase())),
  }));
  // Shared by the plain text fields. Only the phone field gets a placeholder.
  const text = (name: keyof ReceivableAccount, label: string, longest: number, kind = 'text') =>
    textField(
      {
        name,
        label: tr(label),
        value: account?.[name],
        isName: true,
        more: html`maxlength="${longest}" autocomplete="off"`,
        ...(kind === 'tel' && { placeholder: '+62' }),
      },
      kind,
    );
  return html`${raw(choiceField({ name: 'account_type', label: tr('Type'), value: type, hint: tr('Both members and non-members can use credit accounts.') }, types))}
    ${raw(textField({ name: 'name', label: tr('Merchant name'), required: true, value: account?.name, isName: true, more: html`maxlength="160" autocomplete="off" autofocus` }))}
    <div data-contact>${raw(text('contact_name', 'Contact name', 120))}</div>
    ${raw(text('phone', 'Phone number', 40, 'tel'))}
    ${raw(text('person_in_charge', 'Person in charge', 120))}
    <details class="form-more" data-advanced>
      <summary>${tr('Advanced settings')}</summary>
      <div class="form">
        ${raw(selectField({ name: 'member_id', label: tr('Linked member (optional)'), value: account?.member_id, isName: true }, linkedMember(account, tr)))}
        ${raw(text('email', 'Email', 160, 'email'))}
        ${raw(moneyField({ name: 'credit_limit', label: tr('Credit limit (Rp)'), value: account?.credit_limit, placeholder: tr('Unlimited') }))}
        ${raw(choiceField({ name: 'status', label: tr('Status'), value: account?.status ?? 'active' }, statuses))}
        ${raw(textArea({ name: 'notes', label: tr('Notes'), value: account?.notes, isName: true, more: html`maxlength="1000"` }))}
      </div>
    </details>
    ${raw(hasHistory && html`<p class="quiet">${tr('Accounts with history cannot be deleted. Suspend or close them instead.')}</p>`)}`;
}

/**
 * Lists only what is known without reading the members: the empty choice and the member already
 * linked, shown by id if the name is missing. So the form shows and keeps the link even if the
 * advanced part is never opened.
 */
function linkedMember(account: ReceivableAccount | undefined, tr: CreditSalesWorkspace['tr']): Choice[] {
  const none = { value: '', label: tr('Non-member') };
  if (!account?.member_id) return [none];
  return [none, { value: account.member_id, label: account.member_name || String(account.member_id) }];
}

/**
 * Hides the contact name for personal accounts and relabels the name field, since a person's name
 * is the contact's name. A hidden field keeps what was typed, which is back in view when the type
 * is changed back.
 */
function followType({ tr }: CreditSalesWorkspace, form: HTMLFormElement): void {
  const follow = () => {
    const isBusiness = typeIn(form) === 'business';
    form.querySelector<HTMLElement>('[data-contact]')!.hidden = !isBusiness;
    const label = fieldIn(form, 'name').closest('label')!.querySelector('span')!;
    label.textContent = tr(isBusiness ? 'Merchant name' : 'Contact name');
  };
  form.addEventListener('change', follow);
  // Sets up the form for the type it opens with, before any change event.
  follow();
}

function typeIn(form: HTMLFormElement): string {
  return String(new FormData(form).get('account_type'));
}

/** There can be very many of them: they are read and listed only for those who look. */
function offerMembers({ context }: CreditSalesWorkspace, form: HTMLFormElement): void {
  const fill = async () => {
    // If the members can't be read, the select keeps the choices it has and the form stays usable.
    const members = await context.members().catch((): Member[] => []);
    const field = fieldIn(form, 'member_id') as unknown as HTMLSelectElement;
    // The linked member is already an option; without this check it would be listed twice. Ids are
    // compared as strings, as option values are.
    const known = new Set([...field.options].map(({ value }) => value));
    const options = members
      .filter(({ id }) => !known.has(String(id)))
      .map(({ id, name, phone }) => new Option(`${name} · ${phone ?? ''}`, String(id)));
    field.append(...options);
  };
  const section = form.querySelector('[data-advanced]')!;
  // Only the first toggle reads the members, so opening and closing the part again doesn't append
  // them a second time.
  section.addEventListener('toggle', () => void fill(), { once: true });
}

function accountIn(form: HTMLFormElement): Partial<ReceivableAccount> {
  const text = (name: string) => fieldIn(form, name).value;
  const account_type = typeIn(form) as 'business' | 'individual';
  const limit = amountIn(fieldIn(form, 'credit_limit'));
  // For a personal account the name also becomes the contact name, whatever the hidden field
  // holds. The empty member choice becomes 0 and then null. An empty limit is kept apart from 0:
  // null means unlimited, 0 stays a limit of nothing.
  return {
    account_type,
    name: text('name'),
    contact_name: text(account_type === 'individual' ? 'name' : 'contact_name'),
    phone: text('phone'),
    person_in_charge: text('person_in_charge'),
    email: text('email'),
    status: String(new FormData(form).get('status')),
    notes: text('notes'),
    member_id: Number(text('member_id')) || null,
    credit_limit: limit === '' ? null : Number(limit),
  };
}
