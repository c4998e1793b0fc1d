import { Include, type TemplateName } from '../platform/templates'

type FormKey = 'livechatAgentInfoForm' | 'livechatAgentEditForm' | 'livechatDepartmentForm'

const templates = new Map<FormKey, TemplateName>()

/** Lets another feature add fields to a form. Its inputs carry the class "customFormField". */
export const addCustomFormTemplate = (key: FormKey, template: TemplateName) => void templates.set(key, template)

export const getCustomFormTemplate = (key: FormKey) => templates.get(key)

export const CustomForm = (props: { name: FormKey; data?: object }) => (
  <Include name={getCustomFormTemplate(props.name)} data={props.data} />
)

/** The values of the added fields in a form, by their names. */
export const customFormValues = (formId: string) => {
  const inputs = document.getElementById(formId)?.querySelectorAll<HTMLInputElement>('.customFormField') ?? []
  return Object.fromEntries(Array.from(inputs, ({ name, value }) => [name, value]))
}
