export interface BackupCodes {
  codes: string[]
}

declare module '../platform/methods' {
  interface Methods {
    checkRegistrationSecretURL(hash: string): boolean
    getUsernameSuggestion(): string
    sendConfirmationEmail(address: string): boolean
    sendForgotPasswordEmail(address: string): boolean
    setUsername(username: string): string
    setUserPassword(password: string): boolean

    '2fa:checkCodesRemaining'(): { remaining: number }
    '2fa:disable'(code: string): boolean
    '2fa:enable'(): { secret: string; url: string }
    '2fa:regenerateCodes'(code: string): BackupCodes | undefined
    '2fa:validateTempToken'(code: string): BackupCodes | undefined
  }
}
