import { ReactiveVar } from '../platform/reactivity'

/** Whether `inChat.ts` has registered. What is drawn earlier would stay without the layer's changes. */
export const isChatReady = new ReactiveVar(false)
