import type { CustomStatus } from './status/userStatus'

declare module '../platform/methods' {
  interface Methods {
    listCustomUserStatus(): CustomStatus[]
  }
}
