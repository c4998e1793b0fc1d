interface Connection {
  valid: boolean
  /** Of the account, to which the paths of the agent interface are appended. */
  url?: string
}

export interface Ticket {
  id: number
  status: string
  subject: string
  created_at: string | Date
}

export interface TicketRequest {
  subject: string
  note: string
  roomId: string
  /** Ids. */
  messages: string[]
  language: string
}

declare module '../../platform/methods' {
  interface Methods {
    configureZendesk(settings: { email: string; token: string; url: string; roomId: string }): void
    createZendeskTicket(request: TicketRequest): void
    getZendeskConfig(room: { roomId: string }): Connection
    getZendeskTickets(room: { roomId: string }): { results: Ticket[] }
  }
}
