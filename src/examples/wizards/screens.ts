/*
 * Asks four questions, in two groups, in a wizard that keeps its position in the address. Each
 * slide shows one field of a single shared draft, and `question` builds both its form and its
 * guard.
 */
import { Form } from '../../lib/controls';
import { draft, type AnyRecord } from '../../lib/data';
import { choice, flag, isOn, longText, text } from '../../lib/entity';
import { screens } from '../../lib/shell';
import { Wizard, type Slide } from '../../lib/super-wizard';

/**
 * The keys name the slides' fields and also tell each guard which fields to pass over. A rule
 * answers with its message when it is broken and with false when it is kept.
 */
const fields = {
  reason: choice(['My course has ended', 'I am moving in with friends', 'Something else'], { required: true }),
  forwarding_address: text({ required: true }),
  damage: longText({ label: 'Is anything broken?' }),
  keys: flag({ label: 'I will hand in my keys', rules: [value => !isOn(value) && 'Please confirm this to go on'] }),
};

export default screens({
  title: 'Examples',
  start({ tile }) {
    // One draft for all slides, so an answer is still there when somebody comes back to its
    // question.
    const answers = draft('MovingOut', { fields });
    const asking = (title: string, key: keyof typeof fields) => question(title, key, answers);
    const wizard = new Wizard({
      title: 'Moving out',
      slides: [
        { title: 'You', _children: [asking('Your reason', 'reason'), asking('Your post', 'forwarding_address')] },
        { title: 'Your room', _children: [asking('Damage', 'damage'), asking('Keys', 'keys')] },
      ],
      progressType: 'Count',
      slideAnimation: true,
      enableRouting: true,
      router: tile,
      routingPrefix: 'step/',
    });
    tile.show(wizard.view);
  },
});

/** A slide that lets nobody go on before its one field is right. */
function question(title: string, key: string, answers: AnyRecord): Slide {
  return {
    title,
    view: () =>
      new Form({
        className: 'card',
        fieldset: true,
        legend: title,
        saveLabel: false,
        cancelLabel: false,
        content: form => form.field(key, { tooltip: '' }, answers),
      }),
    async beforeChange(_from, _to, _options, direction) {
      // Names what `validate` is to leave out. For `damage` these are `reason`,
      // `forwarding_address` and `keys`, so questions still to come do not block this one.
      const others = Object.keys(fields).filter(other => other !== key);
      // Throwing is what holds the wizard. Going back is allowed even when the answer is missing
      // or wrong.
      if (direction !== 'back' && answers.validate(others)) throw new Error(`${title} is not answered`);
    },
  };
}
