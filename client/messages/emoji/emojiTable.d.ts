declare module 'virtual:emoji-table' {
  /** See `tools/emojiTable.ts` for the format. */
  const table: { sections: Record<string, string>; countries: string; steps: string }
  export default table
}
