import type { PreviewItem, Previews } from '../../client/foundation/chat/slashCommands'
import { perServer } from '../core/area'
import type { GrantedPermission } from '../core/caller'
import type { Connection } from '../core/connection'
import { Registry } from '../core/registry'

export interface SlashCommand {
  params?: string
  description: string
  /** The installed app that it belongs to. */
  appId?: string
  /** Any one of them is enough. */
  permission?: GrantedPermission | GrantedPermission[]
  /** What to offer while the arguments are typed. The chosen item goes to `runPreview`. */
  previews?(params: string): Previews | undefined
  runPreview?(caller: Connection, item: PreviewItem, message: Record<string, unknown>): unknown
  /** `call` is the whole argument of the `slashCommand` method. */
  run(caller: Connection, params: string, message: Record<string, unknown>, call: Record<string, unknown>): unknown
}

/** Any area may add one: `slashCommands(server).add('shrug', …)`. */
export const slashCommands = perServer(() => new Registry<SlashCommand>('slash command'))
