export {}

declare module '../../foundation/settings' {
  interface Settings {
    WebRTC_Enable_Channel: boolean
    WebRTC_Enable_Direct: boolean
    WebRTC_Enable_Private: boolean
    WebRTC_Servers: string
  }
}
