const secretKeys = /password(_link)?$|token$|^(twofa)?code$|^sms_verify_|^google_authenticator_/i;

/** A copy that may be kept. A server may send back the proofs that it was sent, and a member comes with their push token. */
export function withoutSecrets<Values extends object>(values: Values): Values {
  return JSON.parse(JSON.stringify(values, (key, value) => (secretKeys.test(key) ? undefined : value)));
}
