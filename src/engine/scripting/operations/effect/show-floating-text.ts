import { placeholder } from '@engine/base/placeholder'
import type { OPShowFloatingText_NodeData } from '@engine/types/effects'
import { OPType } from '@engine/types/operation'
import { OPNodeBase } from '../node-base'

const floatingTexts = placeholder<{ show(data: OPShowFloatingText_NodeData): void }>('FloatingText')

export class OPShowFloatingText extends OPNodeBase<OPShowFloatingText_NodeData> {
  constructor(data: OPShowFloatingText_NodeData) {
    super(OPType.OP_ShowFloatingText, data)
  }

  run(): void {
    floatingTexts.show(this.data)
  }
}
