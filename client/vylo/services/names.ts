/**
 * Types the two methods for services: what is sent to create one, and what the list gets back for
 * each.
 */
interface NewService {
  name: string
  description: string
  usernames: string[]
  organization: { id: number; name: string; abbreviation?: string } | null
}

export interface Service {
  name: string
  /** Its employees. */
  usernames: string[]
  organization: { name: string; abbreviation?: string }
  createdAt: Date
}

declare module '../../platform/methods' {
  interface Methods {
    createService(service: NewService): unknown
    getServiceList(): Service[]
  }
}
