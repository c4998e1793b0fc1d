/** A file's content with one character for each byte, as the server's methods take it. */
export const byteString = async (file: File) =>
  Array.from(new Uint8Array(await file.arrayBuffer()), (byte) => String.fromCharCode(byte)).join('')
