const alphabet = '0123456789abcdefghijklmnopqrstuvwxyz'

/** A visitor's token is their only credential, so it comes from the secure generator. */
export const createToken = () =>
  Array.from(crypto.getRandomValues(new Uint32Array(26)), (value) => alphabet[value % alphabet.length]).join('')
