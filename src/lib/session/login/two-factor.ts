/*
 * Runs the second step of a login as a loop between a dialog and the server. A button pressed in
 * the view arrives as "trigger:login", the login is sent with the chosen factor, and a refusal
 * becomes an event that makes the view show its next form. The loop ends when an answer comes,
 * which closes the dialog and goes to `succeed`, or when terms have to be accepted first.
 */
import { config } from '../../config';
import { Emitter, type AnyRecord } from '../../data';
import { alert, busy, dialog } from '../../views';
import { accountIn, answerOf, reportLoginFailure, type LoginAnswer } from '../account';
import { TwoFaRequiredView } from './two-factor-views';

interface Steps {
  send(factor: string): Promise<LoginAnswer>;
  succeed(answer: LoginAnswer): Promise<void>;
  askForTerms(eula: string): void;
}

/** What the views say with "trigger:login", in this order, and then the pressed button. */
interface Choice {
  provider: string;
  isSettingUp?: boolean;
  isFirstTime?: boolean;
}

/** The login is sent again and again; each refusal of the server says what to ask the person next. */
export function askForSecondFactor(login: AnyRecord, steps: Steps) {
  const channel = new Emitter();
  const view = new TwoFaRequiredView({ vent: channel, model: login });
  const opened = dialog({ title: 'Two-Factor Authentication Required', view, buttons: false, showClose: true, fullscreen: config.isApp });
  // Only a dialog that ends by rejection empties the login record. `send` closes it without
  // clearing, because the login still has to be finished.
  opened.promise.catch(() => login.clear());
  channel.on('trigger:login', (provider, isSettingUp, isFirstTime, button) =>
    busy(button, () => send({ provider, isSettingUp, isFirstTime })),
  );

  async function send(choice: Choice) {
    const answer = await steps
      .send(choice.provider)
      .then(accountIn)
      .catch(problem => askNext(choice, problem));
    // `askNext` gives undefined, so a refusal that it has dealt with stops here and never reaches
    // `succeed`.
    if (!answer) return;
    opened.close();
    await steps.succeed(answer);
  }

  function askNext({ provider, isSettingUp, isFirstTime }: Choice, problem: unknown): undefined {
    const { type, data, message } = answerOf(problem);
    if (type === 'TwoFaSetupRequiredException') {
      channel.trigger('trigger:show:setup', provider, data);
    } else if (type === 'TwoFaSentException') {
      channel.trigger('trigger:show:codeRequest', provider);
    } else if (type === 'TwoFaFailedException') {
      if (!isSettingUp) channel.trigger('trigger:show:codeRequest', provider, isFirstTime ? undefined : message);
    } else if (type === 'EulaNotAcceptedException') {
      opened.close();
      steps.askForTerms(data?.eula);
    } else if (type) {
      void alert(message, { warning: true });
    } else {
      reportLoginFailure(problem);
    }
  }
}
