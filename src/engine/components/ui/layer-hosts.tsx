/*
 * Draws the active containers of a game's layers from the controller's store. The two hosts differ
 * in what they pick; `Containers` does the rest: it subscribes to the store, wraps each picked
 * node in a guard, and reports the nodes back to the controller after drawing.
 */
import { useStore } from '@engine/base/reactive-store'
import { SpecialIDPrefixes } from '@engine/types/kinds'
import type { UIContainerControllerApi, UIContainerNode, UILayer } from '@engine/types/ui'
import { useEffect, useRef } from 'react'
import { ComingScreenSign } from './coming-screen'
import { selectNodes } from './container-order'
import { ContainerGuard, ModalUIContainer, NormalUIContainer } from './container-views'

interface HostProps {
  controller: UIContainerControllerApi
}

/** Draws the topmost layer's containers, and the modals of every layer but the one behind the scene. */
export function TopmostGameUI({ controller }: HostProps) {
  const isDrawnHere = ({ modal, layer }: UIContainerNode) => (modal ? layer !== 'behind-scene' : layer === 'topmost')
  return (
    <>
      <Containers controller={controller} className="game-ui-container" pick={(nodes) => nodes.filter(isDrawnHere)} />
      <ComingScreenSign />
    </>
  )
}

interface LayerProps extends HostProps {
  layer: UILayer
  className: string
  /**
   * For modals of `behind-scene`, which `TopmostGameUI` leaves out. It draws those of the other
   * layers already, so setting this for one of them would show its modals twice.
   */
  keepModalInLayer?: boolean
}

export function LayerGameUI({ controller, layer, className, keepModalInLayer = false }: LayerProps) {
  const pick = (nodes: UIContainerNode[]) => [
    ...nodes.filter((node) => node.layer === layer && !node.modal),
    ...nodes.filter((node) => node.layer === layer && node.modal && keepModalInLayer),
  ]
  return <Containers controller={controller} className={className} pick={pick} />
}

interface ContainersProps extends HostProps {
  className: string
  pick(activeNodes: UIContainerNode[]): UIContainerNode[]
}

function Containers({ controller, className, pick }: ContainersProps) {
  // Worked out over all layers before `pick` narrows them, so a modal drawn by another host still
  // blocks the containers here.
  const { activeNodes, topModalId, isBlockedByModal } = selectNodes(useStore(controller.store, (state) => state))
  const nodes = pick(activeNodes)
  const drawn = useRef(nodes)
  // The guards of closed screens stay for one more drawing: what fails on leaving reaches only a boundary that is left.
  const closed = drawn.current.filter(({ openingId }) => !nodes.some((node) => node.openingId === openingId))
  // Runs after every drawing, so `drawn` holds the previous list while the next is compared. With
  // A and B drawn and B closed, B's guard stays once around nothing; then `drawn` is A alone, and
  // the next drawing drops the guard.
  useEffect(() => {
    drawn.current = nodes
    for (const node of nodes) controller.onNodeChanged(node)
  })
  return [...nodes, ...closed].map((node) => (
    <ContainerGuard key={SpecialIDPrefixes.UIContainer + node.openingId} ui={node.ui}>
      {closed.includes(node) ? null : node.modal ? (
        <ModalUIContainer node={node} active={node.id === topModalId} />
      ) : (
        <NormalUIContainer node={node} blockedByModal={isBlockedByModal(node)} className={className} />
      )}
    </ContainerGuard>
  ))
}
