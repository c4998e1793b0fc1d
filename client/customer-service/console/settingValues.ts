import type { SettingValue } from './records'

type Values = Record<string, string | boolean>

/** The stored value of each setting that `blanks` names, or its blank where the server has none. */
export const settingValues = <Blanks extends Values>(blanks: Blanks, stored: SettingValue[]) =>
  Object.fromEntries(
    Object.entries(blanks).map(([id, blank]) => [id, stored.find(({ _id }) => _id === id)?.value ?? blank]),
  ) as { [Id in keyof Blanks]: Blanks[Id] extends boolean ? boolean : string }

export const trimmed = <Some extends Values>(values: Some) =>
  Object.fromEntries(
    Object.entries(values).map(([id, value]) => [id, typeof value === 'string' ? value.trim() : value]),
  ) as Some
