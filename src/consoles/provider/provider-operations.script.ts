/*
 * Wires the provider page together: one click listener and one submit listener on the document
 * serve all buttons and forms, also those drawn later. Clicks are matched by attribute in ACTIONS,
 * dialog forms by id in FORMS. Navigation is drawn before setView() marks its open entry and
 * before init() reveals the entries meant for IT.
 */
import { isRefusal } from '../../shared/requests/refusal';
import { saveAdministrator, showProviderUserForm } from './administrators';
import { saveStatus, showCompanyDetails, showStatus } from './company-dialogs';
import { exportCompanies, renderCompanies } from './company-directory';
import { init, loadData } from './provider-console';
import { bindModal, closeModal, toast, toastFailure } from './provider-dialog';
import { $ } from './provider-helpers';
import { drawNavigation, isMenuOpen, openMenu, setView } from './provider-views';
import { bindCleanup, confirmSalesCleanup, previewCleanup } from './sales-cleanup';

/** What a press does, by the attribute of its button, whose value it gets. */
const ACTIONS: [attribute: string, action: (value: string, button: HTMLButtonElement) => unknown][] = [
  ['data-view', setView],
  ['data-jump', setView],
  ['data-close-modal', closeModal],
  ['data-company-details', showCompanyDetails],
  ['data-company-status', showStatus],
  ['data-provider-user-edit', showProviderUserForm],
  ['data-cleanup-confirm', (_value, button) => confirmSalesCleanup(button)],
];

/** Forms of the dialog, which closes when they are saved. */
const FORMS: Record<string, (form: HTMLFormElement) => Promise<unknown>> = {
  companyStatusForm: saveStatus,
  // Wrapped because saveAdministrator is called without the form.
  providerUserForm: () => saveAdministrator(),
};

function handleClick({ target }: MouseEvent): void {
  // The menu button's own listener runs first as the click bubbles up. Without the exception for
  // it, this line would see the menu just opened and close it again.
  if (isMenuOpen() && !(target as Element).closest('#providerSidebar, #menuButton')) openMenu(false);
  const button = (target as Element).closest<HTMLButtonElement>('button, a');
  if (!button) return;
  // The loop doesn't stop at a match: a button with two of these attributes runs both actions, in
  // the order of ACTIONS.
  for (const [attribute, action] of ACTIONS)
    if (button.hasAttribute(attribute)) action(button.getAttribute(attribute)!, button);
}

async function handleSubmit(event: SubmitEvent): Promise<void> {
  const form = event.target as HTMLFormElement;
  // Must stand before the first await, or the browser would already have submitted the form and
  // left the page.
  event.preventDefault();
  // A field called "id" would stand in the place of the form's own.
  const id = form.getAttribute('id')!;
  // The preview handles its own button, failures and messages, and belongs to no dialog that would
  // have to close.
  if (id === 'salesCleanupForm') return previewCleanup(form);
  const save = FORMS[id];
  if (!save) return;
  const submit = $<HTMLButtonElement>('[type="submit"]', form);
  // Keeps a second press from saving twice. Only a failure enables the button again.
  submit.disabled = true;
  try {
    await save(form);
  } catch (failure) {
    submit.disabled = false;
    toastFailure(failure);
    // It may have happened: the list behind the dialog tells.
    if (!isRefusal(failure)) await loadData();
    return;
  }
  // Another dialog may have taken its place.
  if (form.isConnected) closeModal();
  toast('Provider operation saved.');
  await loadData();
}

drawNavigation();
bindModal();
bindCleanup();
document.addEventListener('click', handleClick);
document.addEventListener('submit', handleSubmit);
$('#refreshData').addEventListener('click', init);
// The arrow keeps the click event from arriving as the value of a record to edit.
$('#newProviderUser').addEventListener('click', () => showProviderUserForm());
$('#companySearch').addEventListener('input', renderCompanies);
for (const filter of ['#companyStatus', '#companyFormat']) $(filter).addEventListener('change', renderCompanies);
$('#companyInquiry').addEventListener('click', renderCompanies);
$('#exportCompanies').addEventListener('click', exportCompanies);
$('#menuButton').addEventListener('click', () => openMenu(!isMenuOpen()));
document.addEventListener('keydown', ({ key }) => {
  if (key !== 'Escape' || !isMenuOpen()) return;
  openMenu(false);
  $('#menuButton').focus();
});
setView('overview');
init();
