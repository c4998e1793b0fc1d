import type { Page } from 'playwright'
import { samplePassword } from '../server/sample/users'

/** A page, a frame or a part of one. */
type Place = Pick<Page, 'getByRole'>

export const button = (place: Place, name: string | RegExp) => place.getByRole('button', { name, exact: true })

export const press = (place: Place, name: string) => button(place, name).click()

/** Fills in and submits the sign-in form. */
export const signIn = async (page: Page, user: string, password = samplePassword) => {
  await page.locator('[name=emailOrUsername]').fill(user)
  await page.locator('[name=pass]').fill(password)
  await page.locator('[name=pass]').press('Enter')
}
