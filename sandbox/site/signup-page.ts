/*
 * Builds the page on which a business opens an account, as markup with no state of its own. One
 * translator is made from three word lists and handed down to the functions that draw the two
 * forms and the column beside them. The first form takes the details of the business, and the
 * second, hidden at first, takes the code from the email. The server only draws both: the messages
 * for later steps travel in data attributes, for the browser's script to use.
 */
import chinese from '../../src/i18n/texts/chinese-core.tsv';
import indonesian from '../../src/i18n/texts/indonesian.tsv';
import { html, type Markup, raw } from '../../src/shared/page/html';
import { type FieldOptions, labelled, selectField, textField } from '../../src/shared/screen/fields';
import { BUSINESS_TYPES } from '../../src/shell/texts/business-texts';
import type { HomeLanguage } from '../../src/site/home-texts';
import { privacy } from '../../src/site/legal/legal-privacy';
import { terms } from '../../src/site/legal/legal-terms';
import { wordsIn } from '../service/texts';
import own from './signup.tsv';
import { sitePage } from './site-page';

/**
 * Takes the English text itself as the key, so changing an English sentence here also means
 * changing it in the word lists.
 */
type Words = (english: string) => string;

/** Where a business opens its account. The package's script runs it, with the texts that stand here. */
export function signupPage(language: HomeLanguage): Markup {
  // The word lists are asked for Chinese as 'zh-CN', while the page, its links and the legal
  // titles use the site's own 'zh'. The other languages have one code for both.
  const t = wordsIn([indonesian, chinese, own], language === 'zh' ? 'zh-CN' : language);
  return sitePage({
    language,
    path: '/signup',
    title: t('Create your account'),
    styles: ['signup'],
    scripts: ['signup'],
    main: html`<div class="signup-page">
      <header class="guide-hero"><div class="wide">
        <h1>${t('Create your account')}</h1>
        <p class="intro">${t('Tell us about your business and confirm your email. Then you add your first store.')}</p>
      </div></header>
      <div class="guide-layout wide">${raw(forms(t, language))}${raw(aside(t))}</div>
    </div>`,
  });
}

/**
 * Both fieldsets start disabled, so neither form can be filled in or sent until a script enables
 * them. Without JavaScript the reader gets the noscript notice instead. The error line can take
 * focus from a script through its tabindex of -1, without becoming a stop for the Tab key.
 */
function forms(t: Words, language: HomeLanguage): Markup {
  const failed = t('This did not work. Try again in a moment.');
  const unheard = t('Kuvo POS does not answer. Check your connection and try again.');
  return html`<section class="public-signup card" data-signup data-request-error="${failed}" data-network-error="${unheard}" data-code-sent="${t('A new code is on its way.')}" data-sign-in-instead="${t('Sign in, and we send you a new code.')}" data-confirmed-by-now="${t('Your address may be confirmed by now. Then sign in with your password.')}">
    <noscript><p class="signup-notice">${t('Switch on JavaScript in your browser to create an account.')}</p></noscript>
    <p class="signup-loading" data-signup-loading role="status">${t('Loading…')}</p>
    <form id="public-signup-form"><fieldset disabled>${raw(details(t, language))}</fieldset></form>
    <form id="public-signup-verify" hidden><fieldset disabled>${raw(code(t, language))}</fieldset></form>
    <p class="signup-error" data-signup-error role="alert" tabindex="-1"></p>
    <p class="signup-status" data-signup-status role="status"></p>
  </section>`;
}

function details(t: Words, language: HomeLanguage): Markup {
  // The spread of more comes last, so a field can replace any default: the brand name turns
  // required off. Replacing the attributes in more drops them as a whole, autocomplete and
  // maxlength together.
  const text = (name: string, label: string, autocomplete: string, more: Partial<FieldOptions> = {}, type = 'text') =>
    textField(
      { name, label: t(label), required: true, more: html`autocomplete="${autocomplete}" maxlength="160"`, ...more },
      type,
    );
  // Only the label is translated. The value stays the same in every language, so the form sends
  // the same business type whichever one the reader uses.
  const types = BUSINESS_TYPES.map(([value, label]) => ({ value, label: t(label) }));
  // The sentence is cut at its two placeholders so that links can stand in the gaps. The English
  // one gives 'By creating an account, you agree to our ', ' and ' and '.'. The names in the
  // braces are not looked at: the first gap gets the terms and the second the privacy page, so a
  // translation must keep that order and exactly two placeholders.
  const [before, between, after] = t('By creating an account, you agree to our {terms} and {privacy}.').split(/{\w+}/);
  // Takes the place of the usual attributes, so the password has a least length of 8 and no limit
  // of 160. The empty autocomplete passed with it below is never used.
  const password = html`autocomplete="new-password" minlength="8"`;
  // The legal pages open in a new tab, which leaves a half-filled form as it is. These links and
  // the one to the login carry the language along.
  return html`
    <div class="signup-form-row">
      ${raw(text('name', 'Your name', 'name'))}
      ${raw(selectField({ name: 'business_type', label: t('Business type'), required: true }, types))}
    </div>
    <div class="signup-form-row">
      ${raw(text('company_name', 'Company or legal name', 'organization'))}
      ${raw(text('brand_name', 'Brand name', 'off', { required: false, hint: t('The name that your guests know. Leave it empty if it is the same.') }))}
    </div>
    <div class="signup-form-row">
      ${raw(text('email', 'Email', 'email', { hint: t('We send a code to this address.') }, 'email'))}
      ${raw(text('phone', 'Phone', 'tel', { placeholder: '+62' }, 'tel'))}
    </div>
    ${raw(text('password', 'Password', '', { more: password, hint: t('At least 8 characters') }, 'password'))}
    <button type="submit" class="button primary guide-button" data-busy="${t('Creating your account…')}">${t('Create account')}</button>
    <p class="signup-legal">${before}<a href="/terms?lang=${language}" target="_blank">${terms.title[language]}</a>${between}<a href="/privacy?lang=${language}" target="_blank">${privacy.title[language]}</a>${after}</p>
    <p class="signup-login">${t('Do you have an account already?')} <a href="/login?lang=${language}">${t('Sign in')}</a></p>`;
}

function code(t: Words, language: HomeLanguage): Markup {
  // The pattern lets blanks stand around the six digits, so a pasted ' 123456 ' passes the
  // browser's check. The browser does not remove them from the value.
  const field = html`<span class="field"><input name="otp" inputmode="numeric" autocomplete="one-time-code" pattern="\\s*[0-9]{6}\\s*" required placeholder="000000"></span>`;
  // The address after 'We have sent a code to' is empty here, because it is known only once the
  // first form is filled in. The link to sign in starts hidden.
  return html`
    <h3 tabindex="-1">${t('Check your inbox')}</h3>
    <p>${t('We have sent a code to')} <strong data-signup-email></strong></p>
    ${raw(labelled(t('Six-digit code'), field))}
    <button type="submit" class="button primary guide-button" data-busy="${t('Checking the code…')}">${t('Verify and continue')}</button>
    <button type="button" class="signup-resend" data-signup-resend data-busy="${t('Sending…')}">${t('Send a new code')}</button>
    <p class="signup-login" data-signup-sign-in hidden><a href="/login?lang=${language}">${t('Sign in')}</a></p>`;
}

function aside(t: Words): Markup {
  // These are keys for the translator, which is called on each as the list is drawn. Their order
  // is the order of the numbered steps.
  const steps = ['Enter the code from our email.', 'Add your first store.', 'Bring in your menu, and sell.'];
  return html`<aside class="guide-aside">
    <h2>${t('What comes next')}</h2>
    <ol class="steps">${raw(steps.map(step => html`<li><p>${t(step)}</p></li>`))}</ol>
    <img src="/marketing-assets/kuvo.svg" alt="" width="160" height="176">
  </aside>`;
}
