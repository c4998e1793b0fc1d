/** How many ms the server's clock is ahead of ours. `address` may answer the time; whatever it answers has a date. */
export const clockOffset = async (address: URL) => {
  const asked = Date.now()
  const answer = await fetch(address, { cache: 'no-store' })
  const ours = (asked + Date.now()) / 2
  const theirs = Number(await answer.text())
  if (theirs) return theirs - ours
  // The date names the second only: within it, our own clock is as good.
  const second = Date.parse(answer.headers.get('date') ?? '')
  return Math.max(second - ours, Math.min(second + 999 - ours, 0)) || 0
}
