import { onTestFinished, vi } from 'vitest'

/** Catches what is passed to `reportError` until the test ends, which would otherwise fail the run. */
export const catchReportedErrors = () => {
  const reported = vi.spyOn(window, 'reportError').mockImplementation(() => {})
  onTestFinished(() => reported.mockRestore())
  return reported
}
