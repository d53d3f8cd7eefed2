import { config } from '../config';

const usual = {
  adyenAddress: 'https://live.adyen.com/hpp/skipDetails.shtml',
  merchantReference: '',
  merchantAccount: '',
  skinCode: '',
  paypalButton: 'https://www.paypal.com/en_US/i/btn/btn_xpressCheckout.gif',
};

declare module '../config' {
  interface Config {
    /** Where the payment providers are, and who the site is to Adyen. */
    payment?: Partial<typeof usual>;
  }
}

export const paymentSettings = () => ({ ...usual, ...config.payment });
