import { deepMerge, dropAbsent } from '@engine/base/records'
import type { QEVSlotType, Slot, SlotData, SlotHook, SlotParams } from '@engine/types/slots'
import { applySlotHook, createSlotHookChain } from './slot-hooks'

/** A slot and all that is laid over its defaults, weakest first: custom data, the primary hook, the chain. */
export class SlotRegistration<Type extends QEVSlotType> {
  customData: object = {}
  hook: SlotHook<Type> | null = null
  readonly hookChain = createSlotHookChain<Partial<SlotParams<Type>>, SlotData<Type>>()

  constructor(
    readonly slot: Slot<Type>,
    private readonly isBuiltInRegistration: boolean,
  ) {}

  isUntouched(): boolean {
    const isCustomised = Object.keys(this.customData).length > 0 || this.hook || this.hookChain.toHook()
    return this.isBuiltInRegistration && !isCustomised
  }

  /** A copy throughout, because the defaults are shared and hooks may write into what they are given. */
  defaultsWith(data: object, params: Partial<SlotParams<Type>> = {}): SlotData<Type> {
    const defaults = this.slot.use(params)
    return dropAbsent({ ...defaults, ...deepMerge<object>(defaults, data) })
  }

  resolve(params: Partial<SlotParams<Type>> = {}): SlotData<Type> {
    const base = this.defaultsWith(this.customData, params)
    const hooked = this.hook ? applySlotHook(base, params, this.hook) : base
    return this.hookChain.toHook()?.(params, hooked) ?? hooked
  }
}
