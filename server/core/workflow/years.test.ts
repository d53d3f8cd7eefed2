/*
 * Lets wishes for another room live through many random steps, and compares the server with a
 * ledger kept beside it. The steps change wishes, workflows and custom fields through requests;
 * the ledger notes the values that were filled in and forgets those whose wish or field is gone.
 * Each truth then gives a pair, what was found and what it should equal.
 */
import { entityOf } from '../../../src/lib/entity';
import type { Row } from '../../database';
import { testYears } from '../../testing/years';
import { halfYear, removeAll, Site, staff } from '../testing/site';

const [wishes, runs] = [entityOf('Examples.RoomChange').urls.front, entityOf('Core.WorkflowInstance').urls.front];

/** Wishes for another room. Each follows a workflow, and has custom fields. */
class Wishes extends Site {
  /** The values of the custom fields of each wish, as "wish field": "value". */
  readonly filledIn = new Map<string, string>();

  makeWish() {
    return this.ask(staff, 'POST', wishes, { name: this.word(), from_room: '1', move_date: '2026-12-01' });
  }
  /** Starts the workflow of a wish, or takes it to one of the next steps. */
  async moveOn() {
    // The scheme is computed: that of the run if there is one, else that of the association. A
    // wish with neither is left alone.
    const { id, workflow_instance_id: run, workflow_scheme_id } = this.any('Examples.RoomChange');
    if (run) {
      const { _available_transitions, _current_step_instance } = await this.ask(staff, 'GET', `${runs}/${run}?expand=workflow`);
      // The current step goes back as it was read, together with one of the moves that the server
      // has just offered.
      const move = { command: 'update_workflow_status', new_transition: this.pick(_available_transitions), _current_step_instance };
      await this.ask(staff, 'PUT', `${runs}/${run}`, move);
    } else if (workflow_scheme_id) {
      const { status, body } = await this.send(staff, 'POST', runs, { workflow_scheme_id, command: 'start_workflow' });
      // The run is made first and linked by a second request, since its id is known only then. If
      // the start is refused, the wish stays without a run.
      if (status === 200) await this.ask(staff, 'PUT', `${wishes}/${id}`, { workflow_instance_id: body.id });
    }
  }

  /** As the form does: with all fields that it shows. */
  async fillIn() {
    const address = `${wishes}/${this.any('Examples.RoomChange').id}?expand=data_sets|data_submissions`;
    const { id, _data_sets } = await this.ask(staff, 'GET', address);
    const _data_submissions = _data_sets.map((set: Row) => ({
      data_set_id: set.id,
      _data_submission_datas: set._data_fields.map((field: Row) => ({ data_field_id: field.id, data: this.word() })),
    }));
    await this.ask(staff, 'PUT', address, { _data_submissions });
    // The ledger is written after the request, so it never has a value that was not sent yet. A
    // later value for the same wish and field replaces the earlier one.
    for (const { data_field_id, data } of _data_submissions.flatMap((one: Row) => one._data_submission_datas))
      this.filledIn.set(`${id} ${data_field_id}`, data);
  }
  async removeField(field: Row) {
    // The space before the id matters: without it, field 2 would also match the key "5 12". If the
    // deletion was refused, the values stay known.
    if (await this.remove('Core.DataField', field)) this.forget(key => key.endsWith(` ${field.id}`));
  }
  forget(isGone: (key: string) => boolean) {
    // A map may lose entries while its keys are walked through; the others are still visited.
    for (const key of this.filledIn.keys()) if (isGone(key)) this.filledIn.delete(key);
  }
}

testYears('wishes for another room live through half a year', {
  Ledger: Wishes,
  ...halfYear,
  // The ledger starts empty, so submissions that it has not seen must go first.
  fill: site => removeAll(site, 'Core.DataSubmission'),
  stepsEach: 20,

  steps: {
    'a wish for another room is written down': site => site.makeWish(),
    'staff work on a wish': site => site.moveOn(),
    'staff work on another': site => site.moveOn(),
    'staff work on one more': site => site.moveOn(),
    async 'a wish is deleted'(site) {
      const { id } = site.any('Examples.RoomChange');
      // Here the space stands after the id, so that wish 1 does not take the values of wish 12
      // along.
      if (await site.remove('Examples.RoomChange', { id })) site.forget(key => key.startsWith(`${id} `));
    },
    async 'a workflow is designed'(site) {
      // The two steps lead to each other by their temporary ids, so neither is a dead end. The
      // server has to replace "c1" and "c2" by the ids it gives.
      const step = (temp_id: string, next: string) => ({
        temp_id,
        name: site.word(),
        is_start: temp_id === 'c1' ? 1 : 0,
        _transition_from_schemes: [{ name: site.word(), step_to_scheme_id: next }],
      });
      await site.make('Core.WorkflowScheme', { name: site.word(), _step_schemes: [step('c1', 'c2'), step('c2', 'c1')] });
    },
    'wishes follow another workflow': site =>
      site.change('Core.WorkflowAssociation', () => ({ workflow_scheme_id: site.any('Core.WorkflowScheme').id })),
    'a workflow is deleted': site => site.remove('Core.WorkflowScheme'),
    'a step is added': site =>
      site.make('Core.WorkflowStepScheme', { name: site.word(), workflow_scheme_id: site.any('Core.WorkflowScheme').id }),
    'a step is renamed': site => site.change('Core.WorkflowStepScheme', () => ({ name: site.word() })),
    'a step becomes the start': site => site.change('Core.WorkflowStepScheme', () => ({ is_start: 1 })),
    'a step is deleted': site => site.remove('Core.WorkflowStepScheme'),
    'a move leads to another step': site =>
      site.change('Core.WorkflowTransitionScheme', () => ({ step_to_scheme_id: site.any('Core.WorkflowStepScheme').id })),
    'a move is deleted': site => site.remove('Core.WorkflowTransitionScheme'),
    'a run is deleted': site => site.remove('Core.WorkflowInstance'),

    'staff fill in the custom fields of a wish': site => site.fillIn(),
    'staff fill in those of another': site => site.fillIn(),
    'a custom field is added': site =>
      site.make('Core.DataField', { name: site.word(), field_type: 'string', data_set_id: site.any('Core.DataSet').id }),
    'a custom field goes to another set': site => site.change('Core.DataField', () => ({ data_set_id: site.any('Core.DataSet').id })),
    'custom fields are for one wish alone': site =>
      site.change('Core.DataSet', () => ({ foreign_id: site.pick([0, site.any('Examples.RoomChange').id]) })),
    'a custom field is deleted': site => site.removeField(site.any('Core.DataField')),
  },

  truths: {
    'an item stands on one step of its workflow, as that is called now'(site) {
      const steps = site.all('Core.WorkflowStepScheme');
      const current = site.all('Core.WorkflowStepInstance').filter(({ is_current }) => is_current);
      const running = site.all('Examples.RoomChange').filter(wish => wish.workflow_instance_id);
      const currentOf = (wish: Row) => current.filter(one => one.workflow_instance_id === wish.workflow_instance_id);
      // A step counts only if it belongs to the scheme of the wish. Otherwise the name is
      // undefined, and the pair differs.
      const stepOf = (wish: Row) => {
        const id = currentOf(wish)[0]?.workflow_step_scheme_id;
        return steps.find(step => step.id === id && step.workflow_scheme_id === wish.workflow_scheme_id);
      };
      // The left side has all current names of a run and the right side exactly one. Two current
      // steps give two names against one, and none gives an empty list against [undefined].
      return [running.map(wish => currentOf(wish).map(({ name }) => name)), running.map(wish => [stepOf(wish)?.name])];
    },
    async 'custom fields keep their values'(site) {
      // Both sides get the same keys, one for each field that a wish shows now. Values of fields
      // that it no longer shows are not compared.
      const [found, known]: Row[] = [{}, {}];
      for (const { id, _data_sets, _data_submissions } of await site.ask(staff, 'GET', `${wishes}?expand=data_sets|data_submissions`)) {
        for (const set of _data_sets) {
          const values: Row[] = _data_submissions.find((one: Row) => one.data_set_id === set.id)?._data_submission_datas ?? [];
          for (const field of set._data_fields) {
            const name = `${id} ${field.id}`;
            // An empty value comes as null and is made undefined, which is what the map gives for
            // a field that was never filled in.
            found![name] = values.find(({ data_field_id }) => data_field_id === field.id)?.data ?? undefined;
            known![name] = site.filledIn.get(name);
          }
        }
      }
      return [found, known];
    },
  },
});
