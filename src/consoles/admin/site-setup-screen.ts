/*
 * Builds the markup of the site set-up page: three forms, a row of status cards, and a section for
 * the administrator's password. Small helpers make labelled fields and lists, the constants put
 * them together into forms, and `VIEW` joins those into the page. The constants are evaluated from
 * top to bottom when the module loads, so a piece has to stand above whatever uses it. Field names
 * and data attributes are the contract with the code that fills and reads the page; renaming one
 * here breaks its lookups there.
 */
import { html, type Markup, raw } from '../../shared/page/html';

/** What this deployment of the service is set up with. */
export const DEPLOYMENT = {
  domain: 'https://pos.kuvo.example',
  sender: 'no-reply@kuvo.example',
  smtpHost: 'smtp.mail.example',
  mailApiReference: 'https://developers.mail.example',
  smtpLibrary: 'Kuvo Mailer',
};

/**
 * What a field may have beyond its label and name. Everything is optional, and `type` alone gets a
 * default.
 */
interface FieldOptions {
  type?: string;
  /**
   * Longest input in characters, written as `maxlength`. Left out, the attribute is left out too.
   */
  max?: number;
  /**
   * Shown as the placeholder, so it never counts as the field's value.
   */
  example?: string;
  /**
   * What the field holds when drawn, until the page's code fills in something else.
   */
  value?: string;
  /** Further attributes. */
  more?: Markup;
}

/**
 * The label wraps the input, which ties the two together without an id. That matters for the
 * recipient rows, where the same field is drawn many times over.
 */
function field(label: string, name: string, options: FieldOptions = {}): Markup {
  const { type = 'text', max, example, value, more } = options;
  // `!!max` turns a missing length into a plain false, so no half-written attribute appears. A
  // `max` of 253 adds ` maxlength="253"`, with its leading space. `more` goes in through `raw` and
  // so has to be finished attributes, not text from a user.
  return html`<label class="labelled-field"><span>${label}</span><span class="field"><input name="${name}" type="${type}"${raw(
    !!max && html` maxlength="${max}"`,
  )} placeholder="${example}" value="${value}" ${raw(more)}></span></label>`;
}

/**
 * The keys of `choices` are the option values that are read and set by code; the texts are for the
 * reader alone. The first entry is selected until a value is set.
 */
const select = (label: string, name: string, choices: Record<string, string>): Markup =>
  html`<label class="labelled-field"><span>${label}</span><span class="field"><select name="${name}">${raw(
    Object.entries(choices).map(([value, text]) => html`<option value="${value}">${text}</option>`),
  )}</select></span></label>`;

/**
 * The forms carry `novalidate`, so the browser doesn't hold back a submit for this; the attribute
 * still marks the field and counts when validity is asked for in code.
 */
const REQUIRED = html`required`;
/**
 * Keeps the browser from offering stored entries and from running its spelling check over a
 * credential.
 */
const SECRET = html`autocomplete="off" spellcheck="false"`;

/**
 * The save button has no `type` and therefore submits the form, as does Enter in the field. The
 * other two are plain buttons, so pressing them checks or switches the domain without sending off
 * a submit.
 */
const DOMAIN = html`<form class="card console-form" data-domain novalidate><h2>1. Website domain</h2>
  <p class="quiet">First point the domain to this server and install a valid HTTPS certificate in your reverse proxy.</p>
  ${raw(field('Our website domain', 'public_url', { max: 253, example: DEPLOYMENT.domain }))}
  <p class="quiet" data-domain-help>Leave blank until you own a domain. Saving a draft does not change customer links.</p>
  <div class="button-row"><button class="button primary" data-save-domain>Save domain draft</button>
    <button class="button" type="button" data-check-domain>Check DNS &amp; HTTPS</button>
    <button class="button" type="button" data-enable-domain>Enable domain</button></div>
  <p class="quiet">After enabling: customer QR links, public API links and the landing page's canonical address use this domain. Existing printed QR codes and issued PDFs are not rewritten.</p></form>`;

/**
 * The value of `data-transport` has to equal an option value of the `transport_type` list, since
 * the block is shown by comparing the two. A fieldset is used because disabling it disables
 * everything inside.
 */
const MAIL_API = html`<fieldset data-transport="hostinger">
  ${raw(field('Hostinger Mail API token', 'api_token', { type: 'password', max: 4096, example: 'Paste your Mail API token', more: SECRET }))}
  <p class="quiet">Create a token in Hostinger's email provisioning tab with access to this sender mailbox. Kuvo POS finds the mailbox ID automatically. Use a Mail API token, not your mailbox password or hosting-account password.</p>
  <a href="${DEPLOYMENT.mailApiReference}" target="_blank" rel="noopener">Hostinger API documentation</a></fieldset>`;

/**
 * The counterpart of the block above, for the option `smtp`. Both are always in the page and one
 * is hidden, so switching back and forth keeps the server and username that were typed. The
 * defaults button is a plain one and changes fields without saving them.
 */
const SMTP = html`<fieldset data-transport="smtp"><div class="field-pair">${raw([
  field('SMTP username', 'smtp_user', { max: 254, example: 'Usually your full email address' }),
  field('Email / app password', 'password', {
    type: 'password',
    max: 4096,
    example: 'Enter when setting up or replacing it',
    more: SECRET,
  }),
  field('SMTP server', 'smtp_host', { max: 253, example: DEPLOYMENT.smtpHost }),
  select('Connection security', 'smtp_security', { tls: 'TLS · port 465', starttls: 'STARTTLS · port 587' }),
])}</div>
  <button class="button" type="button" data-defaults>Use Hostinger SMTP defaults</button>
  <p class="quiet">Hostinger: ${DEPLOYMENT.smtpHost}, TLS on port 465 (or STARTTLS on port 587). Other SMTP providers are also supported; use their host, username and app password.</p></fieldset>`;

/**
 * Holds both transport blocks, with the chosen one shown. The test recipient lies in this form too
 * but is no setting, and the check for unsaved typing passes over it by its name. The sender name
 * starts with a value that the first settings shown overwrite, with an empty one if none is
 * stored.
 */
const EMAIL = html`<form class="card console-form" data-email><h2>2. Outgoing email</h2>
  <p class="quiet">Choose one sending method. Both power the same OTPs, receipts and notifications. There is no automatic fallback that could send a message twice.</p>
  ${raw(select('Send email using', 'transport_type', { hostinger: 'Hostinger Mail API', smtp: `SMTP (${DEPLOYMENT.smtpLibrary})` }))}
  <div class="field-pair">${raw([
    field('Our email address', 'sender_email', { type: 'email', max: 254, example: DEPLOYMENT.sender, more: REQUIRED }),
    field('Sender name', 'sender_name', { max: 100, value: 'Kuvo POS', more: REQUIRED }),
  ])}</div>
  ${raw([MAIL_API, SMTP])}
  <p data-credential></p>
  <label class="switch-line"><span>Enable outgoing email for OTPs and notifications</span><input type="checkbox" role="switch" name="email_enabled"></label>
  <p class="quiet" data-email-help>Save with sending off → send a test → check the inbox → enable. Leave the active credential blank to keep it. Switching methods requires a new credential and test. Old queued OTPs are not resent; request a fresh code after setup.</p>
  <div class="button-row"><button class="button primary" data-save-email>Save email settings</button></div>
  <h3>Send a test email</h3>
  ${raw(field('Test recipient', 'recipient', { type: 'email', max: 254, example: 'Your personal email address' }))}
  <div class="button-row"><button class="button" type="button" data-test>Send test email</button></div>
  <p class="quiet">“Accepted” means the provider accepted the message, not that it reached the inbox. Check spam too. Add the provider's SPF, DKIM and DMARC DNS records.</p></form>`;

/**
 * The list starts empty, and its direct children are the rows: the remove button looks for the
 * child of `data-recipients` that it lies in. Nothing but rows should therefore be put inside that
 * div.
 */
const RECIPIENTS = html`<form class="card console-form" data-signup><h2>3. New company signup notifications</h2>
  <p class="quiet">Send a separate email to each address below when a new company is created through the signup page. Includes the company name, contact details and signup time. Passwords and verification codes are never included.</p>
  <div class="recipient-rows" data-recipients></div>
  <p data-recipient-status></p>
  <div class="button-row"><button class="button" type="button" data-add-recipient>Add email address</button>
    <button class="button primary" data-save-recipients>Save signup recipients</button></div>
  <p class="quiet">Remove an address to stop future signup alerts to it. Remove all addresses and save to turn these alerts off. Existing alerts are not resent when this list changes.</p></form>`;

/**
 * One address with its remove button; without an argument, a blank row for a new one. The rows
 * share a single field name, so they are read together as a list. Callers put each row in a div of
 * its own inside the list.
 */
export function recipientRow(address = ''): Markup {
  return html`<div class="recipient-row">${raw(
    field('Email address', 'signup_recipient', {
      type: 'email',
      max: 254,
      value: address,
      more: html`required autocomplete="off" autocapitalize="off" spellcheck="false"`,
    }),
  )}<button class="button danger" type="button" data-remove aria-label="Remove this signup recipient">Remove</button></div>`;
}

/**
 * The page as it looks before settings arrive: cards show "…" and the message line is hidden. The
 * card labels have to match the keys of `cardsOf`, which are used to find the cards again. The
 * password field stands outside the three forms, so typing in it doesn't count as an unsaved
 * change, and one entry serves whichever form is saved.
 */
export const VIEW = html`<header class="view-head"><div><span class="eyebrow">Server setup · Zorim only</span><h1>Domain &amp; email</h1>
      <p class="quiet">Kuvo POS uses ${DEPLOYMENT.domain} and sends from ${DEPLOYMENT.sender}. Active server environment settings take priority over saved dashboard overrides.</p></div>
    <button class="button" type="button" data-refresh>Refresh status</button></header>
  <p class="note" data-message role="status" hidden></p>
  <dl class="card pairs three setup-cards">${raw(
    ['Website', 'Email', 'Last email test'].map(
      label => html`<div><dt>${label}</dt><dd data-card="${label}">…</dd></div>`,
    ),
  )}</dl>
  <div class="setup-forms">${raw([DOMAIN, EMAIL, RECIPIENTS])}</div>
  <aside><section class="card console-form" data-confirm><h2>Confirm changes</h2>
    ${raw(
      field("Zorim's current password", 'admin_password', {
        type: 'password',
        example: 'Required when saving, testing or enabling',
        more: html`autocomplete="current-password"`,
      }),
    )}
    <p class="quiet">Email passwords and API tokens are encrypted and never displayed here again. Back up the server secrets directory with the database, or preserve KUVO_SETTINGS_ENCRYPTION_KEY in your server secret manager.</p></section>
  <section class="card console-form"><h2>What uses this email setup?</h2>
    <p class="quiet">The shared outgoing mail service sends account verification, password-reset codes, customer and member codes, emailed register receipts, member balance notices and shift and closing mails. It does not configure SMS, WhatsApp, inbound mail or a payment gateway.</p>
    <p class="quiet">Buying a domain creates no mailbox and no DNS records. The provider's API access and sending limits depend on the mail service. For SMTP providers that require OAuth, use supported SMTP or app credentials, or a compatible service.</p></section></aside>`;
