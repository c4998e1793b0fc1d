/**
 * Draws a small page with a coloured glyph that tells the kind of file by its address. The part
 * behind the last dot is tried against the patterns in order, and a type that none of them knows
 * gets this generic look.
 */
const generic = { colour: '#1d74f5', glyph: 'M19 16v6a3 3 0 0 1-6 0v-7a1.7 1.7 0 0 1 3.4 0v7' }

/** The first whose pattern is found in the extension counts. */
const types = [
  { pattern: /pdf/i, colour: '#e03a4e', glyph: 'M13 25V15h4a3 3 0 0 1 0 6h-4' },
  { pattern: /doc|rtf|txt|odt|pages|log/i, colour: '#1d74f5', glyph: 'M11 16h10M11 20h10M11 24h6' },
  { pattern: /ppt|pps/i, colour: '#e8590c', glyph: 'M16 15a5 5 0 1 0 5 5h-5z' },
  { pattern: /xls|csv/i, colour: '#12a06e', glyph: 'M11 15h10v10H11zM11 20h10M16 15v10' },
  { pattern: /zip|rar|7z|gz/i, colour: '#dfac00', glyph: 'M13 6h2M13 10h2M13 14h2M12 18h4v5h-4z' },
]

export const FileTypeIcon = (props: { url: string }) => {
  // "/files/report.XLSX" gives "XLSX", which contains "xls" and so gets the green table. An
  // address without a dot is tested as a whole. Being a function, it is worked out again when
  // `url` changes.
  const type = () => types.find(({ pattern }) => pattern.test(props.url.split('.').at(-1)!)) ?? generic
  return (
    <svg width="32" height="32" viewBox="0 0 32 32" aria-hidden="true">
      <path fill={type().colour} d="M7 2h13l7 7v19a2 2 0 0 1-2 2H7a2 2 0 0 1-2-2V4a2 2 0 0 1 2-2" />
      <path fill="#fff" opacity=".4" d="m20 2 7 7h-7z" />
      <path fill="none" stroke="#fff" stroke-width="1.5" stroke-linecap="round" d={type().glyph} />
    </svg>
  )
}
