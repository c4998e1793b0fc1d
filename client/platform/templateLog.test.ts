/*
 * Spies on `console.log` to check which labels `Template.enableLogs` lets through, and that traced
 * members return their results whether or not they are logged.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { Template, traceHook, traceMembers } from './templateLog'

test('the switches choose what is logged, and the members work either way', () => {
  const log = vi.spyOn(console, 'log').mockImplementation(() => {})
  onTestFinished(() => {
    log.mockRestore()
    // The switches are shared state of the module and would otherwise stay on after this test.
    Template.enableLogs(false)
  })
  const scope = { name: 'room', members: { double: (value: number) => value * 2, click: () => {} } }
  const members = traceMembers(scope)
  const labels = (match?: RegExp | boolean) => {
    log.mockClear()
    Template.enableLogs(match)
    expect(members.double(2)).toBe(4)
    // The `Event` argument makes this call count as an event; `double` gets a number and counts as
    // a helper.
    members.click(new Event('click'))
    traceHook(scope, 'removed')
    return log.mock.calls.map(([label]) => label)
  }
  expect(labels(/^event:/g)).toEqual(['%cevent:room.click'])
  expect(labels(false)).toEqual([])
  expect(labels()).toEqual(['%chelper:room.double', '%cevent:room.click', '%conDestroyed:room.removed'])
})
