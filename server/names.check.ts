/** Never run: `tsc` fails when one of these mistakes starts to compile, or no area has what the client asks for. */
import { expectTypeOf } from 'vitest'
import type { SettingName } from '../client/foundation/settings'
import type { Permission } from '../client/foundation/users/permissions'
import type { GrantedPermission } from './core/caller'
import type { Data } from './core/data'
import { type DeclaredSetting, privateSettings, publicSettings } from './core/settings'

declare const data: Data

expectTypeOf<Exclude<Permission, GrantedPermission>>().toBeNever()
expectTypeOf<Exclude<SettingName, DeclaredSetting>>().toBeNever()

// @ts-expect-error: the client reads no such setting
publicSettings('General', { Site_nam: 'Parlonet' })
// @ts-expect-error: there is no such switch
publicSettings('Message', { Katex_Dollar_Syntax: { value: false, enabledBy: 'Katex_Enbled' } })
// @ts-expect-error: there is no such switch
privateSettings('Search', { Search_PageSize: { value: 10, enabledBy: 'Search_Enbled' } })
// @ts-expect-error: no area declares it
data.setting('Search_PageSise')
