/*
 * Edits the opening hours of the week together with two settings on how they apply. The server
 * keeps times in UTC and the form works in local time, so loadDays converts on the way in and
 * saveDays on the way out. The loaded days live in stored, from which the form takes its values,
 * its load error and its reload. Saving sends one call per weekday and one per setting, and stored
 * takes the new days only if all of them succeed.
 */
import { Index } from 'solid-js'
import { t } from '../../../foundation/language/texts'
import { APIClient } from '../../../foundation/network/rest'
import { settings } from '../../../foundation/settings'
import { loaded } from '../../../platform/loaded'
import { realtime } from '../../../platform/realtime'
import { template } from '../../../platform/templates'
import { handleError } from '../../../shell/errors'
import { Checkbox } from '../../../shell/forms/Checkbox'
import { createForm } from '../../../shell/forms/createForm'
import { FormSection } from '../../../shell/forms/FormSection'
import { TrueOrFalse } from '../../../shell/forms/RadioGroup'
import { TextField } from '../../../shell/forms/TextField'
import { toast } from '../../../shell/overlays/toasts'
import { changedAt, FormPage } from '../formParts'
import type { LivechatOfficeHour } from '../records'
import type { Screen } from '../screen'
import './widget.css'

/** In local time. They are saved for a day that the server doesn't list. */
const defaults: LivechatOfficeHour[] = [
  { day: 'Monday', start: '08:00', finish: '20:00', open: true },
  ...['Tuesday', 'Wednesday', 'Thursday', 'Friday'].map((day) => ({
    day,
    start: '00:00',
    finish: '00:00',
    open: true,
  })),
  ...['Saturday', 'Sunday'].map((day) => ({ day, start: '00:00', finish: '00:00', open: false })),
]

/**
 * Reads the time as UTC on an arbitrary date, moves it and cuts "HH:mm" out of the ISO text, so
 * the date is lost and times wrap: 23:00 plus 120 minutes gives 01:00. An empty time would make
 * toISOString throw, which is why TimeField never passes one on.
 */
const shift = (time: string, minutes: number) =>
  new Date(Date.parse(`2000-01-01T${time}Z`) + minutes * 60_000).toISOString().slice(11, 16)

// The day keeps its name even where the shift crosses midnight.
const toLocal = (time: string) => shift(time, -new Date().getTimezoneOffset())
/**
 * getTimezoneOffset is negative east of UTC. At UTC+2 it is -120, so a local 10:00 is saved as
 * 08:00, and toLocal turns that back into 10:00. Both use today's offset, so the local time shown
 * for a stored value moves when the clocks change.
 */
const toUTC = (time: string) => shift(time, new Date().getTimezoneOffset())

const loadDays = async () => {
  const { officeHours } = await APIClient.v1.get('livechat/office-hours')
  return officeHours.map((day) => ({ ...day, start: toLocal(day.start), finish: toLocal(day.finish) }))
}

/**
 * Goes by the defaults and not by the days given, so the calls run from Monday to Sunday, one for
 * each. Names are matched exactly, and a day under any other name isn't sent.
 */
const saveDays = (days: LivechatOfficeHour[]) =>
  defaults.map((fallback) => {
    const { day, start, finish, open } = days.find(({ day }) => day === fallback.day) ?? fallback
    return realtime.call('livechat:saveOfficeHours', day, toUTC(start), toUTC(finish), open)
  })

/**
 * A time that isn't accepted snaps back when the field is left, also from the half-typed ones before it: "08:00 PM" has
 * to pass through "08:00 AM".
 */
const TimeField = (props: {
  day: string
  label: string
  value: string
  /**
   * The callers compare the times as texts. That works because "HH:mm" has fixed width and leading
   * zeros. Equal times are accepted, as the defaults of 00:00 to 00:00 need.
   */
  accepts: (time: string) => boolean
  onChange: (time: string) => void
}) => {
  // The value to return to: the one at focus, or the last one settled since.
  let before = ''
  // Runs on blur and also on Enter, which can submit the form while the field still has focus. Say
  // the field held 09:00 with closing at 17:00, and typing 18:00 passed through an accepted 01:00.
  // The input then shows 18:00 but the form holds 01:00, so both go back to 09:00.
  const settle = ({ currentTarget: input }: { currentTarget: HTMLInputElement }) => {
    if (input.value === props.value) before = input.value
    else {
      // Written to the input directly, because a refused time never reached the form. If the
      // form's value is still the old one, setting it again would not redraw the field.
      input.value = before
      props.onChange(before)
    }
  }
  return (
    <TextField
      small
      type="time"
      label={`${props.label}:`}
      aria-label={`${t(props.day)}, ${props.label}`}
      value={props.value}
      onChange={(time) => time && props.accepts(time) && props.onChange(time)}
      onFocus={() => (before = props.value)}
      onBlur={settle}
      onKeyDown={(event) => event.key === 'Enter' && settle(event)}
    />
  )
}

export const OfficeHours = template('livechatOfficeHours', {
  setup: (_: Screen) => {
    const stored = loaded(loadDays)
    const form = createForm({
      keptAs: () => ['Office_Hours'],
      load() {
        // Has no value until the days have arrived, and load then returns undefined instead of a
        // half-filled form.
        const days = stored.value()
        const enabled = Boolean(settings.get('Livechat_enable_office_hours'))
        const agentsOutside = Boolean(settings.get('Livechat_allow_online_agents_outside_office_hours'))
        return days && { days, enabled, agentsOutside }
      },
      async save({ days, enabled, agentsOutside }) {
        // Every request is made and awaited even if another fails, so each failure can be reported
        // below. Those that succeeded are not undone.
        const results = await Promise.allSettled([
          ...saveDays(days),
          settings.set('Livechat_allow_online_agents_outside_office_hours', agentsOutside),
          settings.set('Livechat_enable_office_hours', enabled),
        ])
        const failures = results.filter((result) => result.status === 'rejected')
        for (const { reason } of failures) handleError(reason)
        if (failures.length > 0) return false
        // These are local times, just as loadDays returns them, so they can replace the stored
        // days without another request.
        stored.set(days)
        toast.success(t('Office_hours_updated'))
      },
    })
    // The request belongs to stored, not to the form's own load, so its error and its retry have
    // to be taken from there.
    return {
      form: { ...form, loadError: stored.error, reload: stored.reload },
      change: (index: number, change: Partial<LivechatOfficeHour>) =>
        form.set('days', changedAt(form.values().days, index, change)),
    }
  },
  // Index keeps the elements of a position when its day is replaced by a changed copy. A row made
  // anew at each accepted change would lose the focus in the middle of typing.
  view: ({ form, change }, data) => (
    <FormPage title={data.title} form={form}>
      <TrueOrFalse label={t('Office_hours_enabled')} {...form.field('enabled')} />
      <TrueOrFalse label={t('Allow_Online_Agents_Outside_Office_Hours')} {...form.field('agentsOutside')} />
      <FormSection title={t('Open_days_of_the_week')}>
        <div class="console-days">
          <Index each={form.values().days}>
            {(day, index) => (
              <Checkbox label={t(day().day)} value={day().open} onChange={(open) => change(index, { open })} />
            )}
          </Index>
        </div>
      </FormSection>
      <FormSection title={t('Hours')}>
        <Index each={form.values().days}>
          {(day, index) => (
            <div class="console-hours" data-open={day().open}>
              <h3>{t(day().day)}</h3>
              <TimeField
                day={day().day}
                label={t('Open')}
                value={day().start}
                accepts={(start) => start <= day().finish}
                onChange={(start) => change(index, { start })}
              />
              <TimeField
                day={day().day}
                label={t('Close')}
                value={day().finish}
                accepts={(finish) => finish >= day().start}
                onChange={(finish) => change(index, { finish })}
              />
            </div>
          )}
        </Index>
      </FormSection>
    </FormPage>
  ),
})
