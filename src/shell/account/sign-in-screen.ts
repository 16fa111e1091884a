/*
 * Builds the whole sign-in screen as markup: the brand section, the language switcher and the card
 * that holds the tabs and forms. It only returns HTML and binds nothing; the buttons work once the
 * sign-in setup has found them by id or data attribute. The note about unsent work starts hidden,
 * with its paragraph empty.
 */
import { html, type Markup, raw } from '../../shared/page/html';
import { language } from '../texts/language';
import { signInForms } from './sign-in-forms';

/** In the order of the language switchers: code, full name, short name. */
export const LANGUAGES = [
  ['id', 'Bahasa Indonesia', 'ID'],
  ['en', 'English', 'EN'],
  ['zh-CN', '中文', '中文'],
  ['ko', '한국어', '한국어'],
  ['ja', '日本語', '日本語'],
] as const;

/**
 * The selected option is settled when the markup is built, so a later change of language does not
 * move it by itself. The names stay out of translation, as each is written in its own language.
 */
export function languageOption(code: string, name: string): Markup {
  return html`<option value="${code}" data-no-translate${raw(code === language() && html` selected`)}>${name}</option>`;
}

/**
 * Pairs of a figure and its meaning, drawn as one list item each.
 */
const STRENGTHS = [
  ['Live', 'multi-store control'],
  ['1 click', 'split payments'],
  ['Always', 'auditable'],
] as const;

/** What stands in the sign-in screen: the brand beside the card with the forms. */
export function signInScreen(): Markup {
  // The switcher uses the code and full name of each language and leaves the short name aside.
  return html`
    <section class="auth-brand">
      <span class="auth-rings" aria-hidden="true"></span>
      <a class="brand" href="/" aria-label="Kuvo POS sign in home"><img src="/assets/logo.svg" alt="" width="40" height="40">Kuvo POS</a>
      <div class="auth-statement">
        <p class="eyebrow">Built for service, shaped for growth</p>
        <p class="auth-promise"><span>Your stores.</span> <span>Your rhythm.</span> <em>One calm system.</em></p>
        <p class="auth-summary">From the first order to closing time, keep sales, stock, teams, and loyal customers moving together.</p>
      </div>
      <ul class="auth-strengths">
        ${raw(STRENGTHS.map(([figure, meaning]) => html`<li><strong>${figure}</strong><span>${meaning}</span></li>`))}
      </ul>
    </section>
    <section class="auth-panel">
      <span class="field auth-language"><select class="language-switcher" aria-label="Language">
        ${raw(LANGUAGES.map(([code, name]) => languageOption(code, name)))}
      </select></span>
      <div class="auth-card">
        <div class="tabs">
          <button type="button" data-auth-tab="login">Sign in</button>
          <button type="button" data-auth-tab="signup">Create company</button>
        </div>
        <div class="auth-unsent note warn" id="auth-unsent" hidden>
          <p data-no-translate></p>
          <button type="button" class="button" id="sell-on">Go on selling</button>
        </div>
        ${raw(signInForms())}
      </div>
    </section>`;
}
