/** Draws shapes of a 48 by 48 view box in the town's ink line, as an image address. */
export function 图标地址(shapes: string): string {
  const drawing =
    '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 48 48" fill="none" stroke="#141414" stroke-width="2.6" ' +
    `stroke-linejoin="round" stroke-linecap="round">${shapes}</svg>`
  return `data:image/svg+xml,${encodeURIComponent(drawing)}`
}

/** A parcel, for items without an icon. */
export const 默认物品图标 = 图标地址(
  '<path fill="#fff" d="M8 14h32v24H8z"/><path fill="#c51926" d="M8 20h32M21 26h6v6h-6z"/>',
)
