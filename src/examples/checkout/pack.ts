import { action, baseOf, Queue, send, type AnyRecord } from '../../lib/data';
import type { Id, Row } from '../../lib/entity';
import { EwayPaymentForm, type CartEdits, type Invoice } from '../../lib/payment';
import { busy } from '../../lib/views';

const path = '/custom/examples/move_in_pack';
const pay = action<{ payment_type_id?: Id; total: unknown; token?: unknown }, { provider?: string; token: string }>({
  path: `${path}/pay`,
});

interface Choices {
  room?: string;
  quantities?: CartEdits;
  member_address_id?: unknown;
  code?: string | null;
}

/** The signed-in person's order. */
export class Pack extends baseOf('Examples.Invoice') implements Invoice {
  private readonly requests = new Queue();

  load() {
    return this.ask('GET');
  }

  choose(choices: Choices) {
    return this.ask('PUT', choices);
  }

  startAnew() {
    return this.ask('DELETE');
  }

  updateInvoice() {
    return busy(undefined, () => this.choose({ member_address_id: this.related('invoice_address_id')!.get('member_address_id') }));
  }

  /** Resolves with whether the order is placed. If not, the browser is on its way to a provider. No card goes to the site's server. */
  async payWith(type: AnyRecord, form: unknown) {
    const approved = (type.get('credit_card') as AnyRecord).get('token');
    const { provider, token } = await pay({ payment_type_id: type.id, total: this.get('total'), token: approved }).catch(async problem => {
      await this.load(); // Or the order that was changed elsewhere would be refused again and again.
      throw problem;
    });
    if (!provider) return !!(await this.load());
    if (form instanceof EwayPaymentForm) form.post(provider, token);
    else location.assign(`${provider}?token=${token}`);
    return false;
  }

  /** One after the other: each answer is the whole order, and an older one must not come last. */
  private async ask(method: string, body?: Choices) {
    const answer = await this.requests.run(() => send<Row>(method, path, body));
    return this.set(answer, { fromServer: true }).trigger('sync', this);
  }
}
