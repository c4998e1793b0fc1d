/*
 * Shows the chosen days on a button that opens a menu of presets, with buttons beside it that step
 * one unit back or forward. The range itself belongs to the parent: presets, steps and typed dates
 * all end in `choose`, which passes a valid range to `onChange`. Typed dates come from a second
 * popover, which gets the current range and `choose` as its data.
 */
import dayjs from 'dayjs/esm'
import { Show } from 'solid-js'
import { DateFormat } from '../../../foundation/language/dates'
import { t } from '../../../foundation/language/texts'
import { template } from '../../../platform/templates'
import { createForm } from '../../../shell/forms/createForm'
import { Form } from '../../../shell/forms/Form'
import { SubmitButton } from '../../../shell/forms/SubmitButton'
import { TextField } from '../../../shell/forms/TextField'
import { Icon } from '../../../shell/look/Icon'
import { type PopoverOptions, popover } from '../../../shell/overlays/popover'
import { type DateRange, hasNext, hasPrevious, presetRange, presets, setDateRange, updateDateRange } from './dateRange'

const CustomRange = template('livechatAnalyticsCustomDaterange', {
  setup: (data: { range: DateRange; choose: (range?: DateRange) => void }) => ({
    form: createForm({
      // Date inputs take and return YYYY-MM-DD, whatever format the button shows.
      load: () => ({ from: data.range.from.format('YYYY-MM-DD'), to: data.range.to.format('YYYY-MM-DD') }),
      // Such a string is parsed as local midnight, so typing today in both fields gives the same
      // range as the preset "today". An emptied field gives an invalid date, which `setDateRange`
      // refuses.
      save: ({ from, to }) => data.choose(setDateRange('custom', dayjs(from), dayjs(to))),
      onSaved: popover.close,
    }),
  }),
  view: ({ form }) => (
    <Form form={form} class="figures-custom-range">
      <TextField label={t('From')} type="date" autofocus {...form.field('from')} />
      <TextField label={t('To')} type="date" {...form.field('to')} />
      <SubmitButton form={form} text={t('Ok')} />
    </Form>
  ),
})

const written = (day: dayjs.Dayjs) => DateFormat.format(day.toDate(), 'MMM D YYYY')

/** The range of days, with a menu of presets and buttons to step through time. */
export const RangeChooser = (props: { range: DateRange; onChange: (range: DateRange) => void }) => {
  // A refused range arrives as undefined and stops here, so the parent keeps the range it had.
  const choose = (range?: DateRange) => range && props.onChange(range)

  // The button is taken out of the event at once, because `currentTarget` is valid only while the
  // event is handled and the custom popover opens later.
  const openPresets = ({ currentTarget }: { currentTarget: HTMLElement }) => {
    const open = (content: PopoverOptions) =>
      popover.open({ currentTarget, offsetVertical: currentTarget.clientHeight + 10, ...content })
    // The menu closes after its action, which would take the new popover with it.
    const openCustom = () =>
      setTimeout(open, 0, { template: CustomRange.templateName, data: { range: props.range, choose } })
    const items = [...presets, { value: 'custom', label: 'Custom_dates' }].map(({ value, label }) => ({
      name: t(label),
      modifier: value === props.range.value ? 'bold' : undefined,
      // The preset is worked out on the click, so it counts back from that moment and not from
      // when the menu was opened.
      action: () => (value === 'custom' ? openCustom() : choose(presetRange(value))),
    }))
    open({ columns: [{ groups: [{ items }] }] })
  }

  // A custom range has no unit to step by, so both step buttons are left out. With "today" the
  // next button stays but is disabled.
  return (
    <div class="figures-range">
      <Show when={hasPrevious(props.range)}>
        <button
          type="button"
          class="pn-button figures-range__previous"
          aria-label={t('Previous')}
          onClick={() => choose(updateDateRange(props.range, -1))}
        >
          <Icon name="right-dir" />
        </button>
      </Show>
      <button type="button" class="pn-button lc-date-picker-btn" aria-haspopup="menu" onClick={openPresets}>
        {written(props.range.from)} {t('to')} {written(props.range.to)}
      </button>
      <Show when={hasPrevious(props.range)}>
        <button
          type="button"
          class="pn-button"
          aria-label={t('Next')}
          disabled={!hasNext(props.range)}
          onClick={() => choose(updateDateRange(props.range, 1))}
        >
          <Icon name="right-dir" />
        </button>
      </Show>
    </div>
  )
}
