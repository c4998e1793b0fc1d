/*
 * Declares the mail settings and the method behind their test button. The button's value is the
 * method's name, and its enableQuery asks for an SMTP_Host that is not empty. The method mails the
 * caller and returns the text to show, with the address as its parameter.
 */
import type { ActionResult } from '../../client/admin/settings/records'
import { invalid } from '../core/errors'
import type { Server } from '../core/server'
import { privateSettings } from '../core/settings'

/**
 * Declaration merging adds the method to the client's own Methods interface, which needs no edit
 * for it.
 */
declare module '../../client/platform/methods' {
  interface Methods {
    sendSMTPTestEmail(): ActionResult
  }
}

/** Settings that only a server reads. They show the kinds of input that no other setting here has. */
export const settings = [
  privateSettings('Email > SMTP', {
    SMTP_Host: { value: '', placeholder: 'mail.example.com' },
    SMTP_Port: 587,
    SMTP_Username: { value: '', autocomplete: false },
    SMTP_Password: { value: '', type: 'password', autocomplete: false },
    SMTP_Test_Button: {
      value: 'sendSMTPTestEmail',
      type: 'action',
      actionText: 'Send_a_test_mail_to_my_user',
      enableQuery: JSON.stringify({ _id: 'SMTP_Host', value: { $ne: '' } }),
    },
  }),
  privateSettings('Email > Content', {
    Email_Font: { value: 'Inter, Arial, sans-serif', type: 'font' },
    Email_Signature: { value: '', multiline: true },
    Email_Unsubscribe_Page: { value: '/account/preferences', type: 'relativeUrl' },
    Email_Digest_Rooms: { value: [], type: 'roomPick', alert: 'Email_Digest_Rooms_Alert' },
  }),
]

export const register = (server: Server) => {
  server.method('sendSMTPTestEmail', function () {
    this.requirePermission('edit-privileged-setting')
    const address = this.requireUser().emails?.[0]?.address
    // Reached when the user has no emails field, an empty list or a first entry without an
    // address.
    if (!address) throw invalid('email')
    server.mail(address, 'This is a test of the mail settings.')
    return { message: 'Your_mail_was_sent_to_s', params: [address] }
  })
}
