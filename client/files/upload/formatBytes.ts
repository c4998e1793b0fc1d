/**
 * Writes a byte count in the largest decimal unit that it fills.
 */
const units = ['Bytes', 'KB', 'MB', 'GB', 'TB', 'PB']

/** 1536 reads "1.536 KB". */
export const formatBytes = (size: number) => {
  // Index 0 matches any size, so 0 reads "0 Bytes".
  const power = units.findLastIndex((_, index) => index === 0 || size >= 1000 ** index)
  return `${Number((size / 1000 ** power).toFixed(3))} ${units[power]}`
}
