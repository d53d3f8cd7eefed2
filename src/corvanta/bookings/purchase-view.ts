/*
 * Walks a resident through a purchase by swapping slides in one container. Slides and payment code
 * speak over the shared emitter: next and previous move along the sequence, a failure of this
 * order brings up ErrorView, and success marks the event as going. Success and retry then raise
 * "trigger:payment:close", with true or false, which startEventTransaction in purchase.ts is
 * waiting for.
 */
import { html } from 'lit-html';
import { isOn } from '../../lib/entity';
import { holdWork, View, type AnyView } from '../../lib/views';
import { superTicketStatusEnum } from '../values';
import type { Order } from './order';
import { ErrorView, PaymentView, ReceiptView } from './payment-slides';
import type { PurchaseOptions } from './purchase';
import { CorvantaEventExtraAttendeesView, EventQuestionView, EventWaiverView, TicketDetailsView } from './order-slides';
import './purchase.css';

type Slide = new (options: PurchaseOptions) => AnyView;

/**
 * The order here is the order on screen, and an entry without a condition applies to every
 * purchase. A free event with no max_tickets counts as 1, and 1 > 1 is false, so it gets no ticket
 * slide.
 */
const slides: { view: Slide; when?(purchase: PurchaseOptions): boolean }[] = [
  { view: EventWaiverView },
  { view: EventQuestionView, when: ({ event }) => isOn(event.get('custom_question_required')) },
  { view: TicketDetailsView, when: ({ event }) => !event.isFree || (event.get('max_tickets') ?? 1) > 1 },
  { view: CorvantaEventExtraAttendeesView, when: ({ model }) => model.get('ticket_count') !== 1 },
  { view: PaymentView },
  { view: ReceiptView },
];

/** The content of the purchase dialog: one slide at a time, each made when it is reached. */
export class CorvantaEventPurchaseTicketView extends View<PurchaseOptions> {
  static override className = 'wizard-container';
  static override redrawOn = {};

  private slide = slides[0]!.view;

  override onShow() {
    const { vent } = this.options;
    // Turns false once the order has a submission; if the dialog is closed after that,
    // finishPayment tells the outcome.
    holdWork(this.el, { isNeeded: () => !this.model.submission });
    this.listenTo(vent, 'trigger:next-slide', () => this.move(1));
    this.listenTo(vent, 'trigger:previous-slide', () => this.move(-1));
    this.listenTo(vent, 'trigger:payment:success', this.paymentSuccess);
    this.listenTo(vent, 'trigger:payment:error', this.paymentError);
    this.listenTo(vent, 'trigger:payment:retry', () => vent.trigger('trigger:payment:close', false));
  }

  override template() {
    const { vent, model, event } = this.options;
    return html`${this.place(this.slide, () => new this.slide({ vent, model, event }))}`;
  }

  private move(by: 1 | -1) {
    // Filtered anew on each move, because ticket_count can change on the way: going from 1 to 2
    // brings in the extra attendees slide.
    const sequence = slides.filter(({ when }) => when?.(this.options) ?? true).map(({ view }) => view);
    // Stepping past either end gives undefined, and the current slide stays.
    this.show(sequence[sequence.indexOf(this.slide) + by] ?? this.slide);
  }

  private show(slide: Slide) {
    this.slide = slide;
    this.render();
    // The button that had the focus has gone with its slide.
    this.el.querySelector<HTMLElement>('h2')?.focus();
  }

  private paymentSuccess() {
    const { event, vent } = this.options;
    event.set({ attendance_status: superTicketStatusEnum.GOING }, { fromServer: true });
    vent.trigger('trigger:payment:close', true);
  }

  /** Shows that this purchase has failed. The bus also tells of others, and of a waiting list that could not be joined. */
  private paymentError(order: Order) {
    if (order === this.model) this.show(ErrorView);
  }
}
