/*
 * Checks that `recordAudio` rejects when `resume` never settles, with `setTimeout` faked to skip
 * the wait.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { recordAudio } from './audioRecorder'

test('where no sound graph ever starts, the recording fails and does not wait', async () => {
  const released = new AbortController()
  const resume = vi.spyOn(AudioContext.prototype, 'resume').mockReturnValue(new Promise(() => {}))
  vi.useFakeTimers({ toFake: ['setTimeout'] })
  onTestFinished(() => {
    vi.useRealTimers()
    resume.mockRestore()
    released.abort()
  })
  const failure = expect(recordAudio(released.signal)).rejects.toThrow('No sound output')
  // The five seconds begin with this call, so advancing the clock earlier would skip nothing.
  await vi.waitFor(() => expect(resume).toHaveBeenCalled(), 20_000)
  vi.advanceTimersByTime(5000)
  await failure
})
