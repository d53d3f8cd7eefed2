/*
 * Shows a new visitor the login and a known buyer their fields and addresses, and carries the
 * outcome over to the invoice. A login replaces the invoice's member; a submitted or selected
 * address runs through `take`, which copies it into the invoice's address record. Both ways end in
 * `updateInvoice`, and a change of address is also told to the host. The address record is changed
 * silently, so that call has to follow.
 */
import { MemberFields } from '../controls';
import { listOf, recordOf, type AnyRecord } from '../data';
import type { Id } from '../entity';
import { session } from '../session';
import { busy, Region, reportFailure, showMessage, View } from '../views';
import { tellHost } from './buses';
import { chosenAddressOf, heldList, heldRecord, type Invoice } from './invoice';

const noAddress = { address: '', address_2: '', suburb: '', state: '', postcode: '', country: 0 };

/** Who buys (`model`) and where to. Somebody who is not signed in gets the login and the registration instead. */
export class PaymentCheckoutDetailsLayout extends View<{ model: AnyRecord; invoice: Invoice; redirect?: string }> {
  static override tag = 'section';
  static override className = 'checkout-details';
  static override redrawOn = { model: 'change:id' };

  override template() {
    this.el.classList.toggle('card', !this.model.isNew());
    return this.model.isNew() ? this.place('login', () => this.login()) : this.place('member', () => this.memberFields());
  }

  /** The buyer becomes whoever has signed in, and the host is asked for their invoice. */
  private onStartAfterLogin() {
    // The member is set before "sync" is triggered by hand, so that the views listening to the
    // invoice draw with the new buyer without waiting for `updateInvoice`.
    const { invoice } = this.options;
    invoice.set({ _member_id: session.member }).trigger('sync', invoice);
    void invoice.updateInvoice();
  }

  private login() {
    // The region is returned empty and filled when the login code has loaded. By then this view
    // may be gone, hence the check of `isDestroyed`.
    const region = new Region();
    import('../session/user-login').then(({ UserLoginApplication }) => {
      if (this.isDestroyed) return;
      const login = new UserLoginApplication();
      this.listenTo(login.vent, 'trigger:userLogin:onUserLoggedInAndInGroups', () => this.onStartAfterLogin());
      login.createView({
        region,
        // On the web a login always ends in a new page, which should be this one again.
        redirect: this.options.redirect ?? location.origin + location.pathname + location.search,
        register_automatically: true,
        loginLabel: 'Email',
        passwordLabel: 'Password',
      });
    }, reportFailure);
    return region;
  }

  private memberFields() {
    const { model, invoice } = this.options;
    // `MemberFields` is given a list even if the member came without one. It is set silently
    // because this runs in the middle of drawing.
    if (!model.related('member_addresss')) model.set({ _member_addresss: listOf('Core.MemberAddress') }, { silent: true });
    const selectedAddress = chosenAddressOf(invoice) as Id | null;
    return new MemberFields({ model, fieldId: 'Member', tooltip: 'Member', displayAddress: true, displayReadonly: true, selectedAddress })
      .on('trigger:coreMemberAddressSubmit', address => this.onUpdateMember(address))
      .on('trigger:coreMemberAddressSelect', address => this.onUpdateAddress(address));
  }

  /** Only an address that the server has taken gets onto the invoice. */
  private onUpdateMember(address: AnyRecord) {
    return busy(undefined, async () => {
      // Without a signed-in member nothing is saved. The address then joins the list, but having
      // no id it is not taken onto the invoice.
      if (session.member.id) {
        await address.save();
        showMessage('success', 'The address has been saved');
      }
      const addresses = heldList(this.model, 'member_addresss').add(address);
      // Exactly the submitted address ends up selected. Writing to `attributes` directly raises no
      // change event for each of the others.
      for (const other of addresses) other.attributes.selected = other === address;
      if (address.id) this.take(address);
      tellHost('AddressChanged');
    });
  }

  private onUpdateAddress(address?: AnyRecord) {
    if (address?.id && address.isChanged()) return this.onUpdateMember(address); // Its change was refused before.
    // No address, or one without an id, clears the invoice's address instead of leaving the former
    // choice in place.
    this.take(address?.id ? address : undefined);
    tellHost('AddressChanged');
  }

  private take(address?: AnyRecord) {
    const { invoice } = this.options;
    // The keys of `noAddress` decide which fields are copied. Without an address its blanks are
    // written, with country 0, `member_address_id` 0 and a fresh record as the relation, so
    // nothing of the former address remains.
    const values = address ? Object.fromEntries(Object.keys(noAddress).map(key => [key, address.get(key)])) : noAddress;
    const chosen = { _member_address_id: address ?? recordOf('Core.MemberAddress'), member_address_id: address?.id ?? 0 };
    heldRecord(invoice, 'invoice_address_id')!.set({ ...values, ...chosen }, { silent: true });
    void invoice.updateInvoice();
  }
}
