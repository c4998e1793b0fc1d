/*
 * Checks that a change of department is offered only when there is more than one to choose from.
 */
import { expect, test } from 'vitest'
import { emptyConfig, setState } from '../../state/store'
import { offeredOptions } from './options'

test.each([
  [1, []],
  [2, ['Change department']],
])('with %i departments to choose from, a visitor is offered %j', (count, offered) => {
  // There are three in both cases, but only the first `count` are shown on registration.
  const departments = Array.from({ length: 3 }, (_, index) => ({
    _id: `${index}`,
    name: `${index}`,
    showOnRegistration: index < count,
  }))
  setState({ config: { ...emptyConfig, settings: { allowSwitchingDepartments: true }, departments } })
  expect(offeredOptions().map(({ text }) => text())).toEqual(offered)
})
