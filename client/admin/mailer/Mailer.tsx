/*
 * A form that sends a bulk email to users, who can be narrowed down by a query. It checks the
 * sender and the unsubscribe tag before the values go to the server method. What send returns
 * depends on the kind of sending: false after a dry run, so that the same mail can still go out
 * for real, and true otherwise. A failed call rejects before the success toast.
 */
import { t } from '../../foundation/language/texts'
import { settings } from '../../foundation/settings'
import { Markup } from '../../platform/markup'
import { realtime } from '../../platform/realtime'
import { template } from '../../platform/templates'
import { Checkbox } from '../../shell/forms/Checkbox'
import { createForm } from '../../shell/forms/createForm'
import { Form } from '../../shell/forms/Form'
import { FormButtons } from '../../shell/forms/FormButtons'
import { TextArea } from '../../shell/forms/TextArea'
import { TextField } from '../../shell/forms/TextField'
import { toast } from '../../shell/overlays/toasts'
import { Page, PageContent } from '../../shell/pages/Page'

/**
 * The starting values, and through typeof also the shape that checking and sending rely on.
 */
const blank = { from: '', dryrun: false, query: '', subject: '', body: '' }

/**
 * Reports one problem at a time: without a sender it returns before looking at the body. A body
 * that has the tag gives false, which stands for no error.
 */
const findErrors = ({ from, body }: typeof blank) => {
  if (!from) return { from: t('error-invalid-from-address') }
  // Upper and lower case count: a body with [Unsubscribe] is refused.
  return { body: !body.includes('[unsubscribe]') && t('error-missing-unsubscribe-link') }
}

const send = async ({ from, subject, body, dryrun, query }: typeof blank) => {
  // Arguments go by position. A dry run travels as the text 1 and a real sending as undefined,
  // while an empty query is passed on as it is.
  await realtime.call('Mailer.sendMail', from, subject, body, dryrun ? '1' : undefined, query)
  toast.success(t('The_emails_are_being_sent'))
  // Tried out, the mail has yet to go to everybody.
  return !dryrun
}

export const Mailer = template('mailer', {
  setup: () => ({
    form: createForm({
      // Input is kept under this key, so the texts survive a visit to another page.
      keptAs: () => ['Mailer'],
      // Nothing has to be fetched. The same object serves each opening of the form, so it must not
      // be changed in place.
      load: () => blank,
      validate: findErrors,
      withToasts: true,
      save: send,
    }),
  }),
  view: ({ form }) => (
    <Page title={t('Mailer')}>
      <PageContent>
        <Form form={form} onlyByButton>
          <TextField
            label={t('Email_from')}
            placeholder={settings.get('From_Email')}
            description={<Markup html={t('From_email_warning')} />}
            verbatim
            {...form.field('from')}
          />
          <Checkbox
            label={t('Dry_run')}
            description={<Markup html={t('Dry_run_description')} />}
            {...form.field('dryrun')}
            // Kept with the texts: without it, they would go out to everybody.
            onChange={(on) => form.set('dryrun', on, true)}
          />
          <TextField
            label={t('Query')}
            description={<Markup html={t('Query_description')} />}
            verbatim
            {...form.field('query')}
          />
          <TextField label={t('Email_subject')} {...form.field('subject')} />
          <TextArea
            label={t('Email_body')}
            description={<Markup html={t('Mailer_body_tags')} />}
            rows={10}
            {...form.field('body')}
          />
          <FormButtons form={form} text={t('Send_email')} />
        </Form>
      </PageContent>
    </Page>
  ),
})
