/*
 * Drives the sign-in screen on a drawn page with prepared answers in place of the service. Some
 * tests call the sign-in directly with a counting callback; others click buttons and dispatch
 * submit events, so that the bound handlers run. They then check the requests sent, the toasts,
 * the form that shows and the place of the focus. Most of them are about timing: double presses,
 * slow replies, and replies that come after the user has moved on.
 */
import assert from 'node:assert/strict';
import { afterEach, before, beforeEach, describe, type TestContext, test } from 'node:test';
import {
  type Answers,
  answerRequests,
  drawMainPage,
  MAIN_PAGE,
  refused,
  toasts,
} from '../../../tools/testing/main-page';
import { usePage } from '../../../tools/testing/page-globals';
import { sessionOf } from '../../../tools/testing/session';
import { connectSubsystems } from '../connect-subsystems';
import { closeModal } from '../dialogs/dialogs';
import { $, $$ } from '../dom';
import { showApp } from '../navigation/app-shell';
import { state } from '../state';
import { showAuth } from './auth-screen';
import { submitPosLogin } from './sign-in';
import { setupSignIn } from './sign-in-actions';

const FIELDS = { email: 'sari@kopi.example', password: 'kopi & teh' };

describe('sign-in', () => {
  usePage(MAIN_PAGE);
  // Counts how often a sign-in got as far as its success callback.
  let entered: number;
  const enter = async () => void entered++;

  before(connectSubsystems);
  // The page has to be drawn before the setup, which binds the elements it finds. Drawing anew for
  // each test also leaves no listener on an old button in use.
  beforeEach(() => {
    entered = 0;
    drawMainPage();
    setupSignIn();
  });
  // The host mark sits on the root element; left there, it would send the later tests down the
  // Android path.
  afterEach(() => {
    closeModal(true);
    delete document.documentElement.dataset['posBridgeHost'];
  });

  test('two quick presses send one request', async t => {
    const sent = answerRequests(t as TestContext, { 'POST /auth/login': {} });
    // Not awaited, so the button and the progress line can be looked at while the request is still
    // under way. Both are set before the call returns.
    const first = submitPosLogin('/auth/login', FIELDS, enter);
    const button = $<HTMLButtonElement>('#login-form [type="submit"]')!;
    assert.deepEqual([button.disabled, $('#login-form [data-auth-progress]')!.textContent], [true, 'Signing in…']);
    // The second call gets the promise of the first, so its own callback is not run: one request,
    // one entry.
    await Promise.all([first, submitPosLogin('/auth/login', FIELDS, enter)]);
    assert.deepEqual([sent.length, entered, button.disabled], [1, 1, false]);
    assert.deepEqual(sent[0]!.body, FIELDS);
  });

  test('the next person can sign in while the first screen of the one before still loads, but not as that one', async t => {
    const sent = answerRequests(t as TestContext, { 'POST /auth/login': {} });
    const password = $<HTMLInputElement>('#login-form [name="password"]')!;
    password.value = FIELDS.password;
    // Opens the application but never finishes, like a first screen that goes on loading. The
    // attempt then never settles, so its own cleanup cannot run, and the next sign-in depends on
    // endSignIn being called from elsewhere.
    const openSlowly = async () => {
      state.boot = sessionOf();
      showApp();
      await new Promise(() => undefined);
    };
    // Awaiting this would hang the test.
    void submitPosLogin('/auth/login', FIELDS, openSlowly);
    // Lets the waiting promise steps run, so the reply has arrived and the application is open
    // before the sign-in screen returns.
    await new Promise(setImmediate);
    showAuth();
    assert.equal(password.value, '');
    assert.equal($<HTMLButtonElement>('#login-form [type="submit"]')!.disabled, false);
    await submitPosLogin('/auth/login', FIELDS, enter);
    // Two requests were sent, but the counter stands at one, since the first attempt had the slow
    // callback and not the counting one.
    assert.deepEqual([sent.length, entered], [2, 1]);
  });

  test('an impatient press asks for no second code, company or password', async t => {
    const email = 'sari@kopi.example';
    // The order matters, for the list is compared with the requests as they were sent.
    const asked = ['POST /auth/request-otp', 'POST /auth/signup', 'POST /auth/forgot-password'];
    const sent = answerRequests(t as TestContext, Object.fromEntries(asked.map(request => [request, { email }])));
    $<HTMLInputElement>('#login-form [name="email"]')!.value = email;
    // Two forms have such a field: the one for the sign-in code and the one for the password
    // reset.
    const codes = $$<HTMLInputElement>('[name="otp"]');
    for (const field of codes) field.value = '111111';
    $('#otp-request')!.click();
    $('#otp-request')!.click();
    for (const form of ['signup-form', 'forgot-password-form']) {
      // A dispatched submit event skips the browser's own validation, so the empty required fields
      // do not hold it back. It has to be cancelable for the handler's preventDefault to take
      // effect.
      $(`#${form}`)!.dispatchEvent(new Event('submit', { cancelable: true }));
      // Checked before anything is awaited: the button must be off at once, or a fast second press
      // would get through.
      assert.ok($<HTMLButtonElement>(`#${form} [type="submit"]`)!.disabled, form);
    }
    await new Promise(setImmediate);
    assert.deepEqual(
      sent.map(({ request }) => request),
      asked,
    );
    // What was typed of the last code would leave no room for the new one.
    assert.deepEqual(
      codes.map(({ value }) => value),
      ['', ''],
    );
  });

  test('the Android register sends the password as a form, codes as JSON', async t => {
    // With this mark the login below takes the Android branch of the request.
    document.documentElement.dataset['posBridgeHost'] = 'android';
    const sent = answerRequests(t as TestContext, { 'POST /auth/login': {}, 'POST /auth/verify-otp': {} });
    await submitPosLogin('/auth/login', FIELDS, enter);
    await submitPosLogin('/auth/verify-otp', { email: 'x', otp: '123456' }, enter);
    // In form encoding @ becomes %40, a space becomes + and & becomes %26. Left as it is, the & in
    // this password would end the value early.
    assert.equal(sent[0]!.body, 'email=sari%40kopi.example&password=kopi+%26+teh');
    assert.deepEqual(sent[1]!.body, { email: 'x', otp: '123456' });
  });

  test('an account in use offers to release the other registers, with the same fields', async t => {
    // Four rows, two buttons: the third has another code, and the id of the fourth, 2 to the power
    // of 60, lies above the largest safe integer, 2 to the power of 53 less 1. The second row
    // shows the label without a store name.
    const rows = [
      { code: 'POS_SESSION_RECOVERY', session_id: 11, store_name: 'Menteng' },
      { code: 'POS_SESSION_RECOVERY', session_id: 12 },
      { code: 'SOMETHING_ELSE', session_id: 13 },
      { code: 'POS_SESSION_RECOVERY', session_id: 2 ** 60 },
    ];
    const login = 'POST /auth/login';
    answerRequests(t as TestContext, { [login]: refused(409, 'POS_ACCOUNT_IN_USE', 'In use.', rows) });
    // Resolves although the service refused, because the offer to release a register counts as
    // handling the refusal.
    await submitPosLogin('/auth/login', FIELDS, enter);
    const labels = $$('[data-recover-session]').map(button => button.textContent!.trim());
    assert.deepEqual(labels, ['Continue on this POS · Menteng', 'Continue on this POS']);
    // New answers come with a new list, so its first entry is the retry and not the login above.
    const sent = answerRequests(t as TestContext, { [login]: refused(500, 'BROKEN', 'Later.') });
    $('[data-recover-session="11"]')!.click();
    await new Promise(setImmediate);
    assert.deepEqual(sent[0]!.body, { ...FIELDS, replace_pos_session_id: 11 });
    // The retry starts from the dialog, after the first call has ended, so its failure shows as a
    // notice of its own. Nobody has entered.
    assert.deepEqual(
      [toasts(), entered, $('#toast-stack')!.firstElementChild!.className],
      [['Later.'], 0, 'toast notice'],
    );
  });

  test('forms that cannot be right send nothing', async t => {
    const sent = answerRequests(t as TestContext, {});
    const fill = (form: string, fields: Record<string, string>) => {
      for (const [name, value] of Object.entries(fields))
        $<HTMLInputElement>(`#${form} [name="${name}"]`)!.value = value;
    };
    const submit = (form: string) => $(`#${form}`)!.dispatchEvent(new Event('submit', { cancelable: true }));
    // A phone number will do for a password sign-in, but not for a code by email.
    fill('login-form', { email: '0812 555' });
    $('#otp-request')!.click();
    fill('reset-password-form', { password: 'kopi-satu', confirm_password: 'kopi-dua' });
    submit('reset-password-form');
    fill('temporary-password-form', { password: 'kopi-satu', confirm_password: 'kopi-dua' });
    submit('temporary-password-form');
    await new Promise(setImmediate);
    // Three attempts leave two texts, since both password forms complain in the same words.
    // Sorting makes the order of the toasts irrelevant.
    assert.deepEqual(toasts().sort(), ['Enter your email address to use an email code.', 'Passwords do not match.']);
    assert.equal(sent.length, 0);
  });

  test('what an unheard press may have done is said when the next one is refused', async t => {
    // Submits a form once with the given answer and returns the newest toast. The short wait is
    // real time, enough for the reply to pass through the handlers.
    const submit = async (form: string, answer: Answers[string]) => {
      const path = form === 'signup' ? 'signup' : 'reset-password';
      answerRequests(t as TestContext, { [`POST /auth/${path}`]: answer });
      $(`#${form}-form`)!.dispatchEvent(new Event('submit', { cancelable: true }));
      await new Promise(done => setTimeout(done, 5));
      return toasts().at(-1);
    };
    // What a failed fetch looks like: no reply came, so the page cannot tell whether the service
    // did the work.
    const broken = () => Promise.reject(new TypeError('Failed to fetch'));
    const code = $<HTMLInputElement>('#reset-password-form [name="otp"]')!;
    code.value = '123456';
    await submit('reset-password', broken);
    const used = refused(400, 'INVALID_OTP', 'Ask for a new code.');
    const hint = 'Your password may be the new one already: try to sign in with it.';
    // The same code goes out twice, first unheard and then refused. The first press may have used
    // it up, so the refusal carries the hint.
    assert.equal(await submit('reset-password', used), `Ask for a new code. ${hint}`);
    code.value = '654321';
    // Another code was typed, and the refusal stands without the hint.
    assert.equal(await submit('reset-password', used), 'Ask for a new code.');

    $<HTMLInputElement>('#signup-form [name="email"]')!.value = 'ani@warung.example';
    await submit('signup', broken);
    const known = refused(409, 'ACCOUNT_EXISTS', 'There is an account.');
    // Signing up works likewise: the same address is sent again, and the account that is in the
    // way may come from the unheard press.
    assert.equal(await submit('signup', known), 'There is an account. Sign in, and we send you a new code.');
  });

  test('a new company confirms the address that was typed, where the service names none', async t => {
    // The sign-up reply is empty, so the typed address has to serve. The code is refused to end
    // the test before a session opens.
    const sent = answerRequests(t as TestContext, {
      'POST /auth/signup': {},
      'POST /auth/verify-otp': refused(400, 'INVALID_OTP'),
    });
    $<HTMLInputElement>('#signup-form [name="email"]')!.value = 'ani@warung.example';
    for (const form of ['signup', 'otp']) {
      $(`#${form}-form`)!.dispatchEvent(new Event('submit', { cancelable: true }));
      await new Promise(setImmediate);
    }
    // The code form has no address field, so the address in this second request was carried over
    // from the sign-up.
    assert.equal((sent[1]!.body as { email: string }).email, 'ani@warung.example');
  });

  test('a code can be typed, however long the service takes to hand its mail over', async t => {
    const context = t as TestContext;
    // Only setTimeout is mocked; setImmediate stays real, and the loop below needs it to let
    // promises run.
    context.mock.timers.enable({ apis: ['setTimeout'] });
    const email = 'sari@kopi.example';
    // Eighteen seconds is more than the 15 that a sign-in request is given, so a code request
    // under that limit would fail here.
    const slowly = () => new Promise<object>(done => setTimeout(() => done({ email }), 18_000));
    answerRequests(context, { 'POST /auth/request-otp': slowly, 'POST /auth/forgot-password': slowly });
    for (const name of ['login', 'forgot-password']) $<HTMLInputElement>(`#${name}-form [name="email"]`)!.value = email;
    // Each key names the form that must show once its request is answered.
    const asks = {
      otp: () => {
        $('#login-form [name="password"]')!.focus();
        $('#otp-request')!.click();
      },
      'reset-password': () => $('#forgot-password-form')!.dispatchEvent(new Event('submit', { cancelable: true })),
    };
    for (const [form, ask] of Object.entries(asks)) {
      showAuth();
      ask();
      // Twenty steps of one second pass the eighteen that the reply takes. The pause before each
      // step lets the handlers set up their timers before the clock moves on.
      for (let seconds = 0; seconds < 20; seconds++) {
        await new Promise(setImmediate);
        context.mock.timers.tick(1000);
      }
      await new Promise(setImmediate);
      // An empty list of toasts means that no time limit ran out on the way.
      assert.deepEqual([$(`#${form}-form`)!.hidden, toasts()], [false, []], form);
    }
  });

  test('a code that is answered late takes nobody back who has signed in meanwhile', async t => {
    const asked = ['POST /auth/request-otp', 'POST /auth/forgot-password', 'POST /auth/reset-password'];
    const email = 'sari@kopi.example';
    answerRequests(t as TestContext, Object.fromEntries(asked.map(request => [request, { email, message: 'Done.' }])));
    for (const name of ['login', 'forgot-password']) $<HTMLInputElement>(`#${name}-form [name="email"]`)!.value = email;
    // Returns a function, so that the submit happens inside the loop and not while the list is
    // built.
    const submit = (form: string) => () => $(form)!.dispatchEvent(new Event('submit', { cancelable: true }));
    const asks = [() => $('#otp-request')!.click(), submit('#forgot-password-form'), submit('#reset-password-form')];
    for (const ask of asks) {
      showAuth();
      ask();
      // The application opens between the press and its answer; the late answer must not bring the
      // sign-in screen back.
      showApp();
      await new Promise(setImmediate);
      assert.ok($('#auth-screen')!.hidden);
    }
  });

  test('a password that is being typed when a code is answered does not go on in the field of the code', async t => {
    const email = 'sari@kopi.example';
    answerRequests(t as TestContext, { 'POST /auth/request-otp': { email }, 'POST /auth/forgot-password': { email } });
    $<HTMLInputElement>('#login-form [name="email"]')!.value = email;
    // Takes the place of an earlier reset request, so that the button for a new code has an
    // address to send to.
    state.resetEmail = email;
    const asks = { login: '#otp-request', 'reset-password': '#resend-reset-code' } as const;
    for (const [form, button] of Object.entries(asks)) {
      showAuth(form as keyof typeof asks);
      const password = $<HTMLInputElement>(`#${form}-form [name="password"]`)!;
      $(button)!.click();
      // The focus moves after the press, while the request is still out, as when someone goes on
      // typing.
      password.focus();
      password.value = 'kopi';
      await new Promise(setImmediate);
      assert.equal(document.activeElement, password, form);
      password.value = '';
    }
    // The counterpart: the password field has the focus but is empty, so there is nothing to
    // interrupt and the code form opens.
    showAuth();
    $('#otp-request')!.click();
    $('#login-form [name="password"]')!.focus();
    await new Promise(setImmediate);
    assert.ok(!$('#otp-form')!.hidden, 'the code would come with no form to type it in');
    showAuth('reset-password');
    // With the focus in no field, the answer may put it into the code field.
    (document.activeElement as HTMLElement).blur();
    $('#resend-reset-code')!.click();
    await new Promise(setImmediate);
    assert.equal(document.activeElement, $('#reset-password-form [name="otp"]'));
    // The state object is shared by the tests, so the address is taken out again.
    state.resetEmail = null;
  });

  test('whoever signs in before their address is confirmed gets the form for the code, also by the Enter key', async t => {
    const email = 'eko@kopi.example';
    answerRequests(t as TestContext, { 'POST /auth/login': refused(403, 'EMAIL_NOT_VERIFIED') });
    showAuth('login');
    $<HTMLInputElement>('#login-form [name="email"]')!.value = email;
    // Pressing Enter leaves the focus in the password field, and a typed password there could hold
    // back the change of form. The field is empty here.
    $('#login-form [name="password"]')!.focus();
    $('#login-form')!.dispatchEvent(new Event('submit', { cancelable: true }));
    // The refusal passes through several promises before the form changes, so one turn may not be
    // enough.
    for (let turns = 0; turns < 5; turns++) await new Promise(setImmediate);
    assert.ok(!$('#otp-form')!.hidden);
    assert.equal(state.otpEmail, email);
  });

  test('a temporary password that was already replaced leads on', async t => {
    const sent = answerRequests(t as TestContext, {
      'POST /auth/change-temporary-password': refused(409, 'TEMPORARY_PASSWORD_NOT_ACTIVE'),
      'GET /api/bootstrap': refused(401, 'AUTH_REQUIRED'),
    });
    const form = $('#temporary-password-form')!;
    form.dispatchEvent(new Event('submit', { cancelable: true }));
    // The second submit must not send anything: the two requests counted below are one password
    // change and one start of the application.
    form.dispatchEvent(new Event('submit', { cancelable: true }));
    await new Promise(done => setTimeout(done, 5));
    // The refusal says that the password is no longer temporary, which is treated as done and not
    // as an error.
    assert.deepEqual(toasts(), ['Password setup is already complete. Continuing to your account.']);
    assert.equal(sent.length, 2);
  });
});
