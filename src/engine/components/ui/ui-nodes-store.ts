import { castDraft, ReactiveStore } from '@engine/base/reactive-store'
import type { GameUINodesState, UIContainerNode } from '@engine/types/ui'

/** The open containers as the layer hosts see them. A node keeps its identity until it must be drawn again. */
export class GameUINodesStore extends ReactiveStore<GameUINodesState> {
  constructor() {
    super({ ui_list: [], activated_ui: [] })
  }

  hasInteractiveModal(): boolean {
    const { ui_list, activated_ui } = this.state
    return ui_list.some(({ id, modal, ui }) => modal && activated_ui.includes(id) && ui.isInteractable())
  }

  getNode(id: string): UIContainerNode | undefined {
    return this.state.ui_list.find((node) => node.id === id)
  }

  /** Shows the node on top of its equals, also when it had been left behind hidden. */
  showNode(node: UIContainerNode): void {
    const { ui_list, activated_ui } = this.without(node.id)
    this.replace({ ui_list: [...ui_list, node], activated_ui: [...activated_ui, node.id] })
  }

  closeNode(id: string, destroy: boolean): void {
    const rest = this.without(id)
    this.replace(destroy ? rest : { activated_ui: rest.activated_ui })
  }

  setInteractable(id: string, interactable: boolean): void {
    const node = this.getNode(id)
    if (!node) return
    node.ui.setInteractable(interactable)
    this.replace({ ui_list: this.state.ui_list.map((other) => (other === node ? { ...node } : other)) })
  }

  clearAll(): void {
    this.replace({ ui_list: [], activated_ui: [] })
  }

  private without(id: string): GameUINodesState {
    return {
      ui_list: this.state.ui_list.filter((node) => node.id !== id),
      activated_ui: this.state.activated_ui.filter((other) => other !== id),
    }
  }

  private replace(lists: Partial<GameUINodesState>): void {
    this.update((draft) => Object.assign(draft, castDraft(lists)))
  }
}
