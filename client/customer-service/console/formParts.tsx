import { type JSX, Show } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { type RouteName, router } from '../../platform/router'
import { ButtonBar } from '../../shell/forms/ButtonBar'
import type { AnyForm } from '../../shell/forms/createForm'
import { Form } from '../../shell/forms/Form'
import { SubmitButton } from '../../shell/forms/SubmitButton'
import { toast } from '../../shell/overlays/toasts'
import { Page, PageContent } from '../../shell/pages/Page'

interface Props {
  title: string
  form: AnyForm
  /** The route of the list that "Back" leads to. */
  back?: RouteName
  withReset?: boolean
  /** Further buttons, before "Save". */
  buttons?: JSX.Element
  children: JSX.Element
}

/** A page that is one form. Fields and buttons appear once it has loaded. */
export const FormPage = (props: Props) => (
  <Page title={props.title}>
    <PageContent>
      <Form form={props.form}>
        {props.children}
        <ButtonBar>
          <Show when={props.back}>
            {(list) => (
              <a class="pn-button" href={router.path(list())}>
                {t('Back')}
              </a>
            )}
          </Show>
          <Show when={props.withReset}>
            <button type="button" class="pn-button" onClick={() => props.form.saving() || props.form.reset()}>
              {t('Reset')}
            </button>
          </Show>
          {props.buttons}
          <SubmitButton form={props.form} busyText={t('Saving')} />
        </ButtonBar>
      </Form>
    </PageContent>
  </Page>
)

/** The `onSaved` of a form that was opened from a list. */
export const returnTo = (list: RouteName) => () => {
  toast.success(t('Saved'))
  router.go(list)
}

/** A copy of the list in which one entry is changed. */
export const changedAt = <Entry,>(list: Entry[], index: number, change: Partial<Entry>) =>
  list.with(index, { ...list[index], ...change })
