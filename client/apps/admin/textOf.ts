/** Any value of an app's as a text. `String` would throw on an object that has a field "toString". */
export const textOf = (value: unknown) => (value instanceof Object ? JSON.stringify(value) : String(value ?? ''))
