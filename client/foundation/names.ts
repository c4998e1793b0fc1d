import type { CommandCall } from './chat/slashCommands'

declare module '../platform/methods' {
  interface Methods {
    [stream: `stream-${string}`]: (event: string, ...args: unknown[]) => void
    getUserRoles(): { _id: string; username: string; roles: string[] }[]
    saveRoomSettings(rid: string, setting: string, value: unknown): unknown
    saveSetting(id: string, value: unknown): void
    saveSettings(changes: { _id: string; value: unknown }[]): void
    slashCommand(call: CommandCall): unknown
  }
}
