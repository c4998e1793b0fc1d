import type { OtrEvent } from './otr/Room'

/** The public key is a JWK text. So is the private one on the device; the server has it encrypted with a password. */
export interface KeyPair {
  public_key: string
  private_key: string
}

export interface Member {
  _id: string
  e2e?: { public_key?: string }
}

declare module '../platform/methods' {
  interface Methods {
    'e2e.fetchMyKeys'(): Partial<KeyPair>
    'e2e.getUsersOfRoomWithoutKey'(rid: string): { users: Member[] }
    'e2e.requestSubscriptionKeys'(): void
    'e2e.resetOwnE2EKey'(): boolean
    /** Refused if the room has one. */
    'e2e.setRoomKeyID'(rid: string, keyID: string): void
    'e2e.setUserPublicAndPrivateKeys'(keys: KeyPair): void
    'e2e.updateGroupKey'(rid: string, userId: string, key: string): void
    deleteOldOTRMessages(rid: string): void
    updateOTRAck(messageId: string, ack: string): void
  }
}

declare module '../foundation/settings' {
  interface Settings {
    OTR_Enable: boolean
  }
}

declare module '../foundation/data/records' {
  interface MessageRecord {
    /** The receiver's encrypted acknowledgement of an off-the-record message. */
    otrAck?: string
  }
}

declare module '../foundation/network/streams' {
  interface RoomEvents {
    e2ekeyRequest(keyID: string): void
  }
  interface UserEvents {
    e2ekeyRequest(rid: string, keyID: string): void
    otr(type: string, event: OtrEvent): void
  }
}
