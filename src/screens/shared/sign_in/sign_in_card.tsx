/*
 * Offers two ways to sign in: a form that requests a code by email, and a collapsible one for a
 * password, which also leads to registration. Both check their input first and then go through
 * `runSignIn`, whose shared key makes the buttons of both forms busy while either request runs.
 * The code form only gets as far as opening the code dialog, where signing in is completed; the
 * password form signs in directly. A code requested earlier is picked up again when the card
 * appears.
 */
import at from '@material-symbols/svg-400/rounded/alternate_email.svg';
import forward from '@material-symbols/svg-400/rounded/arrow_forward.svg';
import info from '@material-symbols/svg-400/rounded/info.svg';
import chevron from '@material-symbols/svg-400/rounded/keyboard_arrow_down.svg';
import padlock from '@material-symbols/svg-400/rounded/lock.svg';
import mail from '@material-symbols/svg-400/rounded/mail.svg';
import { observer } from 'mobx-react-lite';
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { pendingEmailCode } from '../../../account/sign_in/pending_email_code';
import { isEmail, passwordSignIn, signInFailureText } from '../../../account/sign_in/sign_in';
import { tr } from '../../../i18n/translations';
import { platform } from '../../../platform/platform';
import { Icon } from '../../../ui/icon';
import { IconTile } from '../../../ui/icon_tile';
import { MainButton } from '../../../ui/main_button';
import { Note } from '../../../ui/note';
import { pendingTasks } from '../../../ui/pending_tasks';
import { rememberScreen } from '../../../ui/remember_screen';
import { showFailure, showNotice } from '../../../ui/snack_bars';
import { LoginField } from '../login_field';
import { validateRequired } from '../validate_required';
import { showCodeDialog } from './code_dialog';
import { showRegistrationDialog } from './registration_dialog';
import styles from './sign_in_card.module.css';

/** Lets the user sign in with a code sent by email or, if they have one, a password. */
export const SignInCard = observer(() => {
  return (
    <div className={styles.card}>
      {!platform.device.isPageSecure && <Note>{tr('staying_needs_https')}</Note>}
      <CodeForm />
      <details
        className={styles.password}
        // On small phones, the opened fields would otherwise be below the visible area.
        onToggle={({ currentTarget }) => currentTarget.scrollIntoView({ block: 'nearest' })}
      >
        <summary>
          <Heading
            icon={padlock}
            subtitle={tr('password_login_subtitle')}
            title={tr('password_login_title')}
          />
          <span className={styles.chevron}>
            <Icon src={chevron} />
          </span>
        </summary>
        <PasswordForm />
      </details>
    </div>
  );
});

/** Shared by all sign-in forms, so that only one request runs at a time. */
const SIGN_IN_TASK = 'sign in';

/**
 * The buttons are disabled only from the next render on, so the shared key is what keeps a quick
 * second press from sending another request.
 */
async function runSignIn(request: () => Promise<void>): Promise<void> {
  platform.phone.selectionClick();
  await pendingTasks.run(SIGN_IN_TASK, request);
}

const CodeForm = observer(() => {
  // Observed state, so this form also renders again when the password form starts or ends a
  // request.
  const isBusy = pendingTasks.has(SIGN_IN_TASK);
  const [email, setEmail] = useState('');
  const [error, setError] = useState<string | null>(null);

  async function send() {
    if (!isEmail(email)) return setError(tr('invalid_email'));
    setError(null);
    // However the address was typed, the request gets it without outer spaces and in lower case.
    // The field keeps the user's own spelling.
    const address = email.trim().toLowerCase();
    // Taken before the request, because the user may have moved on by the time the answer arrives,
    // and the dialog must not open over another screen.
    const isStillHere = rememberScreen();
    await runSignIn(async () => {
      const outcome = await pendingEmailCode.request(address);
      if (outcome.status !== 'done') return showFailure(tr('error'), signInFailureText(outcome));
      // Not awaited: the task would otherwise last until the dialog closes, and both forms would
      // stay busy behind it.
      if (isStillHere()) void showCodeDialog();
    });
  }

  // Resumes waiting for a code that was requested before the card appeared. The empty dependency
  // list makes this a matter of mounting, so later renders don't reopen a dialog that the user has
  // closed.
  useEffect(() => {
    const isStillHere = rememberScreen();
    void pendingEmailCode.restore().then((isAwaited) => {
      if (isAwaited && isStillHere()) void showCodeDialog();
    });
  }, []);

  // While an address is pending, an extra button reopens the code dialog without requesting
  // another code. It needs `type="button"`, since a button inside a form submits it by default.
  return (
    <Form className={styles.code} onSubmit={send}>
      <Heading icon={mail} subtitle={tr('otp_login_subtitle')} title={tr('otp_login_title')} />
      <LoginField
        autoComplete="email"
        error={error}
        label={tr('email')}
        leading={<FieldIcon src={at} />}
        onChange={setEmail}
        value={email}
      />
      <MainButton aria-busy={isBusy} disabled={isBusy} type="submit">
        {tr('otp_send_code')}
        <Icon size={20} src={forward} />
      </MainButton>
      {pendingEmailCode.email && (
        <button className={styles.sent} onClick={showCodeDialog} type="button">
          {tr('otp_enter_sent', { email: pendingEmailCode.email })}
        </button>
      )}
      <p>{tr('otp_account_auto_note')}</p>
      <p className={styles.note}>
        <Icon size={20} src={info} />
        {tr('google_signin_deferred')}
      </p>
    </Form>
  );
});

const PasswordForm = observer(() => {
  const isBusy = pendingTasks.has(SIGN_IN_TASK);
  const [email, setEmail] = useState('');
  const [password, setPassword] = useState('');
  // Keeps a form that is still being filled in free of errors. After the first attempt, the errors
  // follow every keystroke.
  const [wasSent, setWasSent] = useState(false);
  const passwordField = useRef<HTMLInputElement>(null);
  // Worked out in every render, so `signIn` judges the values that are on the screen. Five
  // characters are too short for the password, six are enough; spaces around it don't count here,
  // though it is sent as typed.
  const errors = { email: emailError(email), password: validateRequired(password, 6) };

  async function signIn() {
    setWasSent(true);
    // Returning silently is enough, since `wasSent` has been set above and the next render shows
    // the errors at their fields.
    if (errors.email ?? errors.password) return;
    await runSignIn(async () => {
      const failure = await passwordSignIn(email.trim(), password);
      if (failure) showFailure(tr('error'), failure);
      else showNotice(tr('done'), tr('signed_in_success'));
    });
  }

  return (
    <Form className={styles.form} onSubmit={signIn}>
      <LoginField
        autoComplete="email"
        error={wasSent ? errors.email : null}
        label={tr('email')}
        leading={<FieldIcon src={at} />}
        onChange={setEmail}
        onNext={() => passwordField.current?.focus()}
        value={email}
      />
      <LoginField
        autoComplete="current-password"
        error={wasSent ? errors.password : null}
        isPassword
        label={tr('password')}
        leading={<FieldIcon src={padlock} />}
        onChange={setPassword}
        ref={passwordField}
        value={password}
      />
      <div className={styles.others}>
        <p>{tr('otp_forgot_password_hint')}</p>
        <button disabled={isBusy} onClick={showRegistrationDialog} type="button">
          {tr('create_account')}
        </button>
      </div>
      <MainButton aria-busy={isBusy} disabled={isBusy} type="submit">
        {tr('login')}
      </MainButton>
    </Form>
  );
});

interface FormShellProps {
  readonly className: string | undefined;
  readonly onSubmit: () => Promise<void>;
  readonly children: ReactNode;
}

/**
 * The common shell of both forms. `noValidate` turns off the browser's own checks, so that invalid
 * input reaches `onSubmit` and gets the translated error texts.
 */
function Form({ className, onSubmit, children }: FormShellProps) {
  return (
    <form
      className={className}
      noValidate
      onSubmit={(event) => {
        // Without this, the browser would submit the form itself and load a new page.
        event.preventDefault();
        // Nobody waits for the result, so each handler has to tell the user about failures itself.
        void onSubmit();
      }}
    >
      {children}
    </form>
  );
}

function Heading({ icon, title, subtitle }: { icon: string; title: string; subtitle: string }) {
  return (
    <div className={styles.heading}>
      <IconTile size={40} src={icon} />
      <div>
        <h2>{title}</h2>
        <p>{subtitle}</p>
      </div>
    </div>
  );
}

function FieldIcon({ src }: { src: string }) {
  return (
    <span className={styles.fieldIcon}>
      <Icon size={20} src={src} />
    </span>
  );
}

/**
 * The empty case comes first, so that a blank field is called required instead of invalid.
 */
function emailError(email: string): string | null {
  if (!email.trim()) return tr('required');
  return isEmail(email) ? null : tr('invalid_email');
}
