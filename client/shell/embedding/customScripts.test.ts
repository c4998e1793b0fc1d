import { expect, test, vi } from 'vitest'
import { settings } from '../../foundation/settings'
import { flush } from '../../platform/reactivity'
import { isLanguageReady } from '../document/language'
import { runCustomScript, startCustomScripts } from './customScripts'

test("the administrator's scripts run at their moments", () => {
  const added: HTMLScriptElement[] = []
  vi.spyOn(document.head, 'append').mockImplementation((script) => added.push(script as HTMLScriptElement))
  const set = (name: string, value: string) => {
    settings.dict.set(name, value)
    flush()
    return added.splice(0).map(({ text }) => text)
  }
  startCustomScripts()
  expect(set('Custom_Script_Logged_Out', 'count()')).toEqual([])
  isLanguageReady.set(true)
  settings.cachedCollection.ready.set(true)
  expect(set('Custom_Script_On_Logout', 'leave()')).toEqual(['count()'])
  runCustomScript('On_Logout')
  expect(added.map(({ text }) => text)).toEqual(['leave()'])
})
