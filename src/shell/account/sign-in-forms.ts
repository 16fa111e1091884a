/*
 * Builds the HTML of the forms in the sign-in card. Small builders make a labelled input, a code
 * input, a heading and a submit button; each form puts them together, and a table keyed by tab
 * name wraps the results in form elements. The ids and data attributes written here are what the
 * sign-in code looks up, so both sides have to change together. The name of an input becomes its
 * key in the submitted fields.
 */
import { html, type Markup, raw } from '../../shared/page/html';
import { businessTypeOptions } from '../texts/business-texts';
import type { AuthTab } from './auth-screen';
import { kuvoAvatar } from './kuvo-speech';

/**
 * A field is required unless it says otherwise; a limit that is left out writes no attribute.
 */
interface Field {
  label: string;
  name: string;
  type?: 'text' | 'email' | 'password';
  placeholder: string;
  optional?: boolean;
  minlength?: number;
  maxlength?: number;
  autocomplete?: string;
  /** For names that are typed as they are: no capitals, no spelling. */
  verbatim?: boolean;
}

/**
 * Turns the settings into attributes. The login name, for example, gets required, maxlength="254",
 * autocomplete="username", autocapitalize="none" and spellcheck="false", while the brand name,
 * which is optional and sets no limits, gets none of these.
 */
function field({ label, name, type = 'text', placeholder, ...settings }: Field): Markup {
  // Each piece begins with a space, because the list is placed directly after the closing quote of
  // the placeholder.
  const limits = [
    !settings.optional && html` required`,
    !!settings.minlength && html` minlength="${settings.minlength}"`,
    !!settings.maxlength && html` maxlength="${settings.maxlength}"`,
    !!settings.autocomplete && html` autocomplete="${settings.autocomplete}"`,
    !!settings.verbatim && html` autocapitalize="none" spellcheck="false"`,
  ];
  return html`<label class="labelled-field"><span>${label}</span>
    <span class="field"><input type="${type}" name="${name}" placeholder="${placeholder}"${raw(limits)}></span>
  </label>`;
}

/**
 * The pattern has to match the whole value, so the browser accepts exactly six digits. The input
 * stays a text input with a numeric keyboard: a number input would ignore maxlength and could lose
 * the leading zeros of a code such as 004217.
 */
function codeField(): Markup {
  return html`<label class="labelled-field"><span>Six-digit code</span>
    <span class="field code-field"><input name="otp" inputmode="numeric" autocomplete="one-time-code" pattern="[0-9]{6}" maxlength="6" required placeholder="000000"></span>
  </label>`;
}

/**
 * Both inputs carry the same limits, but no attribute compares them. Whether the two passwords
 * agree has to be checked on submit, which is why the confirmation has a name of its own and is
 * submitted too.
 */
function newPasswordFields(): Markup[] {
  const limits = { type: 'password', minlength: 8, autocomplete: 'new-password' } as const;
  return [
    field({ ...limits, label: 'New password', name: 'password', placeholder: 'At least 8 characters' }),
    field({
      ...limits,
      label: 'Confirm new password',
      name: 'confirm_password',
      placeholder: 'Enter the new password again',
    }),
  ];
}

/**
 * The introduction comes as markup and not as text, because some forms give their paragraph an id
 * or a live region.
 */
function heading(eyebrow: string, title: string, introduction: Markup): Markup {
  return html`<header>
    <p class="eyebrow">${eyebrow}</p>
    <h1>${title}</h1>
    ${raw(introduction)}
  </header>`;
}

function submitButton(label: string): Markup {
  return html`<button type="submit" class="button primary">${label}</button>`;
}

/**
 * Stands in the login and code forms, the two that a sign-in can start from. The sign-in finds it
 * by its data attribute inside the form and does without progress if it is absent.
 */
const PROGRESS = html`<p class="auth-progress" data-auth-progress role="status" hidden></p>`;
/**
 * The type keeps the button from submitting the form around it. Its data attribute is enough to
 * make it work, as the setup binds every element that carries one.
 */
const BACK = html`<button type="button" class="link-button" data-auth-tab="login">Back to sign in</button>`;

/**
 * The first input is named email but also takes a phone number. It therefore keeps the type text,
 * since the browser would refuse a number in an email input.
 */
function loginForm(): Markup {
  return html`
    ${raw(
      heading(
        'Welcome back',
        'Ready for service?',
        html`<p>Sign in with your email or phone number and password, or request an email code.</p>`,
      ),
    )}
    ${raw(
      field({
        label: 'Email or phone number',
        name: 'email',
        placeholder: 'Email or phone number',
        autocomplete: 'username',
        maxlength: 254,
        verbatim: true,
      }),
    )}
    ${raw(
      field({
        label: 'Password',
        name: 'password',
        type: 'password',
        placeholder: 'Your password',
        autocomplete: 'current-password',
      }),
    )}
    <button type="button" class="button hidden" data-auth-html-keyboard>Built-in keyboard</button>
    ${raw(submitButton('Sign in →'))}
    ${raw(PROGRESS)}
    <div class="auth-links">
      <button type="button" class="link-button" id="otp-request">Use an email OTP instead</button>
      <button type="button" class="link-button" id="forgot-password-request">Forgot password?</button>
    </div>`;
}

/**
 * The business type is written out by hand because the field builder makes inputs only. As a named
 * select in the same form, it is still submitted with the rest. The minimum of eight characters
 * belongs to new passwords; the login form sets none.
 */
function signupForm(): Markup {
  return html`
    ${raw(
      heading(
        'Start fresh',
        'Create your company',
        html`<p>Your first account becomes a company-wide store admin.</p>`,
      ),
    )}
    <div class="kuvo-greeting">
      ${raw(kuvoAvatar())}
      <p><strong>Hi, I’m Kuvo!</strong><span id="kuvo-signup-message">Let’s get your business ready. Enter your details below, then verify your email.</span></p>
    </div>
    <div class="field-pair">
      ${raw(field({ label: 'Your name', name: 'name', placeholder: 'Full name', autocomplete: 'name' }))}
      <label class="labelled-field"><span>Business type</span>
        <span class="field"><select name="business_type" required>${raw(businessTypeOptions())}</select></span>
      </label>
    </div>
    <p class="quiet">F&amp;B uses “Menu”; other businesses use “Items” throughout Kuvo POS.</p>
    <div class="field-pair">
      ${raw(
        field({
          label: 'Company or legal name',
          name: 'company_name',
          placeholder: 'PT Company Indonesia',
          autocomplete: 'organization',
        }),
      )}
      ${raw(field({ label: 'Brand name', name: 'brand_name', placeholder: 'Customer-facing brand', optional: true }))}
      ${raw(
        field({
          label: 'Email',
          name: 'email',
          type: 'email',
          placeholder: 'owner@example.com',
          autocomplete: 'email',
        }),
      )}
      ${raw(field({ label: 'Phone', name: 'phone', placeholder: '+62 ...', autocomplete: 'tel' }))}
    </div>
    ${raw(
      field({
        label: 'Password',
        name: 'password',
        type: 'password',
        placeholder: 'At least 8 characters',
        minlength: 8,
        autocomplete: 'new-password',
      }),
    )}
    ${raw(submitButton('Create company →'))}`;
}

/**
 * The form holds the code alone. The address that the code belongs to is remembered outside the
 * form, so it must be known before this form is shown.
 */
function otpForm(): Markup {
  return html`
    ${raw(
      heading(
        'Check your inbox',
        'Enter your code',
        html`<p id="otp-message">We sent a six-digit code to your email.</p>`,
      ),
    )}
    ${raw(codeField())}
    ${raw(submitButton('Verify and continue'))}
    ${raw(PROGRESS)}
    ${raw(BACK)}`;
}

/**
 * Unlike the login form, this one takes an email address only, and the browser checks its shape.
 */
function forgotPasswordForm(): Markup {
  return html`
    ${raw(
      heading(
        'Account recovery',
        'Reset your password',
        html`<p>Enter your account email and we will send a six-digit reset code.</p>`,
      ),
    )}
    ${raw(
      field({
        label: 'Email address',
        name: 'email',
        type: 'email',
        placeholder: 'name@example.com',
        autocomplete: 'email',
      }),
    )}
    ${raw(submitButton('Send reset code →'))}
    ${raw(BACK)}`;
}

/**
 * The live region has a screen reader announce the message when its text changes. The button for a
 * new code does not submit, so it works while the required fields are still empty. Other forms
 * have inputs named password or otp too, so a lookup by name must start from the form's id.
 */
function resetPasswordForm(): Markup {
  return html`
    ${raw(
      heading(
        'Secure reset',
        'Choose a new password',
        html`<p id="reset-password-message" aria-live="polite">Enter the six-digit code from your email and a new password.</p>`,
      ),
    )}
    ${raw(codeField())}
    ${raw(newPasswordFields())}
    ${raw(submitButton('Change password'))}
    <div class="auth-links">
      <button type="button" class="link-button" id="resend-reset-code">Send a new code</button>
      ${raw(BACK)}
    </div>`;
}

/**
 * There is no way back to the login tab here: whoever does not want to set a password leaves by
 * signing out.
 */
function temporaryPasswordForm(): Markup {
  return html`
    ${raw(
      heading(
        'New password required',
        'Create your private password',
        html`<p>The password Zorim gave you is temporary. Choose a new password before opening POS or Backoffice.</p>`,
      ),
    )}
    ${raw(newPasswordFields())}
    ${raw(submitButton('Set password and continue'))}
    <button type="button" class="link-button" id="temporary-password-signout">Sign out</button>`;
}

/**
 * The record type makes the compiler ask for a builder for each tab. A key also gives the form its
 * id, so otp becomes otp-form, and the order of the keys is the order of the forms in the page.
 */
const FORMS: Record<AuthTab, () => Markup> = {
  login: loginForm,
  signup: signupForm,
  otp: otpForm,
  'forgot-password': forgotPasswordForm,
  'reset-password': resetPasswordForm,
  'temporary-password': temporaryPasswordForm,
};

/** The six forms of the sign-in card; one of them shows at a time. */
export function signInForms(): Markup[] {
  // Every form starts with both the class and the attribute that hide it, so none shows until a
  // tab is chosen.
  return (Object.keys(FORMS) as AuthTab[]).map(
    tab => html`<form id="${tab}-form" class="auth-form hidden" hidden>${raw(FORMS[tab]())}</form>`,
  );
}
