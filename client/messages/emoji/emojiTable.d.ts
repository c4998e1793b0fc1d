declare module 'virtual:emoji-table' {
  /** By section of the picker; `tools/emojiTable.ts` says how. */
  const table: Record<string, string>
  export default table
}
