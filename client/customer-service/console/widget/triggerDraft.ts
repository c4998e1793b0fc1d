import type { TriggerRecord } from '../records'

/** A condition keeps what was typed for each kind, and sends only the chosen one. */
export interface ConditionDraft {
  name: string
  values: Record<string, string>
}

export interface ActionDraft {
  sender: string
  name: string
}

/** An address is compared with a regular expression. */
export const isNeverMet = ({ name, values }: ConditionDraft) => {
  if (name !== 'page-url') return false
  try {
    RegExp(values[name] ?? '')
    return false
  } catch {
    return true
  }
}

export const toDraft = ({
  _id,
  name = '',
  description = '',
  enabled,
  runOnce = false,
  conditions,
  actions,
}: Partial<TriggerRecord>) => ({
  _id,
  name,
  description,
  enabled,
  runOnce,
  conditions: (conditions?.length ? conditions : [{ name: 'page-url', value: '' }]).map(
    (condition): ConditionDraft => ({
      name: condition.name,
      values: { [condition.name]: String(condition.value ?? '') },
    }),
  ),
  actions: (actions?.length ? actions : [undefined]).map(
    (action): ActionDraft => ({ sender: '', name: '', ...action?.params }),
  ),
  /** By action, but apart: a text is kept if the form is left, and a choice isn't. */
  messages: { 0: '', ...actions?.map(({ params }) => params?.msg ?? '') } as Record<number, string>,
})

export const fromDraft = ({
  enabled = false,
  conditions,
  actions,
  messages,
  ...fields
}: ReturnType<typeof toDraft>) => ({
  ...fields,
  enabled,
  conditions: conditions.map(({ name, values }) => ({ name, value: values[name] ?? '' })),
  actions: actions.map(({ sender, name }, index) => ({
    name: 'send-message',
    params: { sender, msg: messages[index], ...(sender === 'custom' && { name }) },
  })),
})
