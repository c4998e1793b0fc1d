/*
 * Declares the organization and server settings, and gives the setup wizard its fields with the
 * step and place of each.
 */
import type { Server } from '../core/server'
import { privateSettings } from '../core/settings'

export const settings = [
  privateSettings('Setup_Wizard > Organization_Info', {
    Organization_Type: { value: '', values: ['Community', 'Enterprise', 'Government', 'Nonprofit'] },
    Organization_Name: '',
    Size: { value: '', values: ['1-10 people', '11-100 people', '101-1000 people', 'More than 1000 people'] },
    Website: '',
  }),
  privateSettings('Setup_Wizard > Server_Info', {
    Server_Type: { value: '', values: ['Private Team', 'Public Community'] },
  }),
]

/**
 * Step numbers with their settings in the order shown. An id listed here must exist as a setting,
 * because the lookup below does not handle a missing one.
 */
const steps = {
  2: ['Organization_Type', 'Organization_Name', 'Size', 'Website'],
  3: ['Site_Name', 'Language', 'Server_Type'],
}

export const register = (server: Server) => {
  const { data } = server

  server.method('getSetupWizardParameters', function () {
    // While the wizard is pending the permission is not asked for, so it can run before anyone
    // could hold it.
    if (data.setting('Show_Setup_Wizard') !== 'pending') this.requirePermission('view-privileged-setting')
    const settings = Object.entries(steps).flatMap(([step, ids]) =>
      ids.map((id, order) => {
        const { _id, type, i18nLabel, value, values } = data.settings.findOne(id)!
        // Object keys are strings, hence Number. Places count from 0: Size gets step 2, order 2.
        return { _id, type, i18nLabel, value, values, wizard: { step: Number(step), order } }
      }),
    )
    return { settings }
  })
}
