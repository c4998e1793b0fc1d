/**
 * Holds the values that tell kinds of rooms apart, and builds the fixed ids of an organisation's
 * rooms from its number: 12 gives "HELPDESK-ROOM-12" for the help desk and "DUO-ROOM-12" for the
 * duo room.
 */
export const ROOM_TYPE_FIDUCIARY = 'fiduciary'
export const ROOM_TYPE_CLIENT = 'client'
export const ROOM_TYPE_EMPLOYEE = 'employee'

export const RT_KITCHEN = 'w'
export const RT_DUO = 'x'
export const RT_COMMUNITY = 'v'
export const RT_HELPDESK = 'h'
export const RT_SERVICE = 's'
export const RT_CAFETERIA = 'a'

// The server creates an organisation's rooms under fixed ids.
export const getHelpdeskRoomId = (id: number) => `HELPDESK-ROOM-${id}`
export const getKitchenRoomId = (id: number) => `KITCHEN-ROOM-${id}`
export const getDuoRoomId = (id: number) => `DUO-ROOM-${id}`
export const getCafeteriaRoomId = (id: number) => `CAFETERIA-ROOM-${id}`
export const getReadOnlyCommunityRoomId = (id: number) => `READONLY-COMMUNITY-ROOM-${id}`
export const getZendeskConfigId = (id: number) => `ZENDESK-CONFIG-${id}`
