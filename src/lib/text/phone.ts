/** "+44 (0)20 7946 0018" is two numbers in one. The 0 is for calls from within the country: dialled with the +44, it reaches nobody. */
export const withoutInlandZero = (phone: string) => phone.replace(/((?:\+|\b00)[\d\s)]*)\(0\)/g, '$1');
