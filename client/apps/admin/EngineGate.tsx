/*
 * Guards a screen by whether the apps engine is on. The gate reads the shared engineState: a match
 * with the wanted state shows the children, the opposite state leads to another route, and
 * anything else shows an error with a retry or the loading sign. needsEngine wraps a screen in
 * such a gate.
 */
import { type Component, createEffect, type JSX, Match, Switch } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { afterFlush } from '../../platform/reactivity'
import { type RouteName, router } from '../../platform/router'
import { Page } from '../../shell/pages/Page'
import { LoadFailed } from '../../shell/widgets/LoadFailed'
import { Loading } from '../../shell/widgets/Loading'
import { checkEngine, engineState } from '../engine'
import './apps.css'

/** Shows a page only while the apps engine is on, or off, and leads to another route otherwise. */
export const EngineGate = (props: { enabled: boolean; otherwise: RouteName; children: JSX.Element }) => {
  createEffect(() => {
    // Not the same as comparing with props.enabled: while the state is unknown, undefined !==
    // false holds for an enabled gate, so nobody is sent away before the answer is in.
    if (engineState.get().enabled !== !props.enabled) return
    afterFlush(() => router.go(props.otherwise, {}, {}, { replace: true }))
  })
  return (
    <Switch fallback={<Loading />}>
      <Match when={engineState.get().enabled === props.enabled}>{props.children}</Match>
      <Match when={engineState.get().error}>
        <Page title={t('Apps')}>
          <LoadFailed error={engineState.get().error} onRetry={checkEngine} />
        </Page>
      </Match>
    </Switch>
  )
}

/**
 * Solid evaluates children lazily, so the wrapped screen, with its lists and subscriptions, is
 * created only once the engine is known to be on.
 */
export const needsEngine =
  <Props extends object>(Screen: Component<Props>) =>
  (props: Props) => (
    <EngineGate enabled otherwise="apps-what-is-it">
      <Screen {...props} />
    </EngineGate>
  )
