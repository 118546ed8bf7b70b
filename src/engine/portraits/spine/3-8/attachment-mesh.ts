import { GlProgram, Mesh, MeshGeometry, Shader, type Texture } from 'pixi.js'
import type { DrawnAttachment, Surface } from './attachments'
import { RegionAttachment, type Slot } from './library'

const TWO_COLOR_VERTEX = `
in vec2 aPosition;
in vec2 aUV;
out vec2 vUV;
out vec4 vLight;
uniform mat3 uProjectionMatrix;
uniform mat3 uWorldTransformMatrix;
uniform mat3 uTransformMatrix;
uniform vec4 uWorldColorAlpha;
uniform vec4 uColor;

void main() {
  vec3 position = uProjectionMatrix * uWorldTransformMatrix * uTransformMatrix * vec3(aPosition, 1.0);
  gl_Position = vec4(position.xy, 0.0, 1.0);
  vUV = aUV;
  vLight = uColor * uWorldColorAlpha;
}`

/** White becomes the light colour and black the dark one. The texel and the light colour are premultiplied. */
const TWO_COLOR_FRAGMENT = `
in vec2 vUV;
in vec4 vLight;
out vec4 finalColor;
uniform sampler2D uTexture;
uniform vec3 uDark;

void main() {
  vec4 texel = texture(uTexture, vUV);
  finalColor = texel * vLight + vec4((texel.a - texel.rgb) * uDark * vLight.a, 0.0);
}`

function createTwoColorShader({ source }: Texture, dark: Float32Array): Shader {
  return new Shader({
    glProgram: GlProgram.from({ name: 'spine-two-color', vertex: TWO_COLOR_VERTEX, fragment: TWO_COLOR_FRAGMENT }),
    resources: { uTexture: source, colors: { uDark: { value: dark, type: 'vec3<f32>' } } },
  })
}

const toByte = (channel: number) => Math.round(channel * 255)

/** One attachment as one slot shows it. */
export class AttachmentMesh {
  readonly view: Mesh<MeshGeometry, Shader>
  private readonly dark = new Float32Array(3)

  constructor(
    private readonly slot: Slot,
    private readonly attachment: DrawnAttachment,
    { texture, uvs, indices }: Surface,
  ) {
    const geometry = new MeshGeometry({ positions: new Float32Array(uvs.length), uvs, indices })
    // Only a slot with a dark colour gives up batching for a shader of its own.
    const shader = slot.darkColor ? createTwoColorShader(texture, this.dark) : undefined
    this.view = new Mesh({ geometry, texture, shader, blendMode: slot.data.blendMode })
  }

  /** Takes over the slot's pose and light colour. */
  follow(): void {
    const { slot, attachment, view } = this
    const { positions } = view.geometry
    if (attachment instanceof RegionAttachment) attachment.computeWorldVertices(slot.bone, positions, 0, 2)
    else attachment.computeWorldVertices(slot, 0, attachment.worldVerticesLength, positions, 0, 2)
    view.geometry.getBuffer('aPosition').update()

    const { r, g, b, a } = slot.color
    const own = attachment.color
    view.tint = (toByte(r * own.r) << 16) | (toByte(g * own.g) << 8) | toByte(b * own.b)
    view.alpha = a * own.a
  }

  /** A container's tint reaches only the light colour, so the figure's tint is multiplied in here. */
  followDarkColor(tint: number): void {
    const { darkColor } = this.slot
    if (!darkColor) return
    this.dark[0] = (darkColor.r * (tint >> 16)) / 255
    this.dark[1] = (darkColor.g * ((tint >> 8) & 255)) / 255
    this.dark[2] = (darkColor.b * (tint & 255)) / 255
  }

  destroy(): void {
    const { geometry, shader } = this.view
    this.view.destroy()
    geometry.destroy(true)
    shader?.destroy()
  }
}
