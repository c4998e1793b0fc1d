/** Never run: `tsc` fails when the client asks for a permission that no area grants. */
import { expectTypeOf } from 'vitest'
import type { Permission } from '../client/foundation/users/permissions'
import type { GrantedPermission } from './core/caller'

expectTypeOf<Exclude<Permission, GrantedPermission>>().toBeNever()
