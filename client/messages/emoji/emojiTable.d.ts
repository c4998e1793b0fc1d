declare module 'virtual:emoji-table' {
  /** `tools/emojiTable.ts` says how it is written. */
  const table: { sections: Record<string, string>; countries: string; steps: string }
  export default table
}
