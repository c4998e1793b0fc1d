const units = ['Bytes', 'KB', 'MB', 'GB', 'TB', 'PB', 'EB', 'ZB', 'YB']

/** 1536 reads "1.536 KB", or "1.5 KB" in steps of 1024. */
export const formatBytes = (size: number, { step = 1000, decimals = 3 } = {}) => {
  const power = units.findLastIndex((_, index) => index === 0 || size >= step ** index)
  return `${Number((size / step ** power).toFixed(decimals))} ${units[power]}`
}
