import { perServer } from '../core/area'
import type { Connection } from '../core/connection'
import { Registry } from '../core/registry'

export interface SlashCommand {
  params?: string
  description: string
  /** Any one of them is enough. */
  permission?: string | string[]
  providesPreview?: boolean
  /** `call` is the whole argument of the `slashCommand` method. */
  run(caller: Connection, params: string, message: Record<string, unknown>, call: Record<string, unknown>): unknown
}

/** Any area may add one: `slashCommands(server).add('shrug', …)`. */
export const slashCommands = perServer(() => new Registry<SlashCommand>('slash command'))
