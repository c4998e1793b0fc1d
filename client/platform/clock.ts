/** Returns how many ms the server's clock is ahead of ours, from the response body or else its Date header. */
export const clockOffset = async (address: URL) => {
  const asked = Date.now()
  const answer = await fetch(address, { cache: 'no-store' })
  const ours = (asked + Date.now()) / 2
  const theirs = Number(await answer.text())
  if (theirs) return theirs - ours
  // The header is only accurate to the second, so trust our own clock within that second.
  const second = Date.parse(answer.headers.get('date') ?? '')
  return Math.max(second - ours, Math.min(second + 999 - ours, 0)) || 0
}
