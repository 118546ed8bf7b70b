import type { QEVSlotType, Slot, SlotActionType, SlotData, SlotParams } from '@engine/types/slots'

/** The base of every slot class. A subclass is constructed without arguments. */
export abstract class QEVSlot<Type extends QEVSlotType> implements Slot<Type> {
  constructor(
    readonly slotType: Type,
    readonly actionType: SlotActionType,
  ) {}

  getSlotType(): Type {
    return this.slotType
  }

  getActionType(): SlotActionType {
    return this.actionType
  }

  abstract use(params: Partial<SlotParams<Type>>): SlotData<Type>
}
