// A stand-in for the Cubism Core, written for this showcase. It cannot read real models.
(function registerStandInCore(isR5) {
  const MARK = 'MOC3'
  const DOUBLE_SIDED = 1
  const VISIBLE = 1
  const MOVED = 2
  const has =
    (bit = 0) =>
    (/** @type {number} */ flags) =>
      (flags & bit) !== 0
  const never = () => false

  class Moc {
    /** @param {StandInModel} content */
    constructor(content) {
      this.content = content
    }

    /** @param {ArrayBuffer} bytes Returns null for a file of another form. */
    static fromArrayBuffer(bytes) {
      const text = new TextDecoder().decode(bytes)
      try {
        const content = text.startsWith(MARK) && JSON.parse(text.slice(MARK.length))
        return content.canvas && content.parameters && content.meshes ? new Moc(content) : null
      } catch {
        return null
      }
    }

    _release() {}
  }

  class Model {
    /** @param {Moc} moc */
    static fromMoc(moc) {
      return new Model(moc.content)
    }

    /** @param {StandInModel} content */
    constructor({ canvas, parameters, meshes }) {
      this.meshes = meshes
      this.orders = Int32Array.from(meshes.keys())
      this.canvasinfo = { CanvasWidth: canvas.width, CanvasHeight: canvas.height, PixelsPerUnit: canvas.pixelsPerUnit }
      this.parts = { count: 0, ids: [], opacities: new Float32Array(), parentIndices: new Int32Array() }
      this.parameters = {
        count: parameters.length,
        ids: parameters.map(({ id }) => id),
        minimumValues: Float32Array.from(parameters, ({ min }) => min),
        maximumValues: Float32Array.from(parameters, ({ max }) => max),
        defaultValues: Float32Array.from(parameters, ({ rest }) => rest),
        values: Float32Array.from(parameters, ({ rest }) => rest),
      }
      this.drawables = {
        count: meshes.length,
        ids: meshes.map(({ id }) => id),
        constantFlags: new Uint8Array(meshes.length).fill(DOUBLE_SIDED),
        dynamicFlags: new Uint8Array(meshes.length).fill(VISIBLE | MOVED),
        textureIndices: new Int32Array(meshes.length),
        parentPartIndices: new Int32Array(meshes.length).fill(-1),
        opacities: Float32Array.from(meshes, ({ opacity }) => opacity),
        maskCounts: Int32Array.from(meshes, ({ masks }) => masks.length),
        masks: meshes.map(({ masks }) => Int32Array.from(masks)),
        vertexCounts: Int32Array.from(meshes, ({ positions }) => positions.length / 2),
        vertexPositions: meshes.map(({ positions }) => Float32Array.from(positions)),
        vertexUvs: meshes.map(({ uvs }) => Float32Array.from(uvs)),
        indexCounts: Int32Array.from(meshes, ({ indices }) => indices.length),
        indices: meshes.map(({ indices }) => Uint16Array.from(indices)),
        multiplyColors: new Float32Array(meshes.length * 4).fill(1),
        screenColors: new Float32Array(meshes.length * 4),
        resetDynamicFlags() {},
        ...(!isR5 && { renderOrders: this.orders }),
      }
    }

    update() {
      const { values, defaultValues } = this.parameters
      for (const [index, mesh] of this.meshes.entries()) {
        const positions = this.drawables.vertexPositions[index] ?? new Float32Array()
        let { opacity } = mesh
        positions.set(mesh.positions)
        for (const move of mesh.moves) {
          const amount = (values[move.parameter] ?? 0) - (defaultValues[move.parameter] ?? 0)
          opacity += amount * move.opacity
          for (const [at, offset] of move.offsets.entries()) positions[at] = (positions[at] ?? 0) + amount * offset
        }
        this.drawables.opacities[index] = Math.min(Math.max(opacity, 0), 1)
      }
    }

    release() {}
  }

  if (isR5) {
    Object.assign(Model.prototype, {
      /** @this {Model} */
      getRenderOrders() {
        return this.orders
      },
    })
  }

  /** @type {unknown} */
  let logFunction
  Object.assign(globalThis, {
    Live2DCubismCore: {
      Moc,
      Model,
      Version: { csmGetVersion: () => 0, csmGetMocVersion: () => 0 },
      Memory: { initializeAmountOfMemory() {} },
      Logging: {
        csmGetLogFunction: () => logFunction,
        csmSetLogFunction(/** @type {unknown} */ next) {
          logFunction = next
        },
      },
      Utils: {
        hasIsDoubleSidedBit: has(DOUBLE_SIDED),
        hasIsVisibleBit: has(VISIBLE),
        hasVertexPositionsDidChangeBit: has(MOVED),
        hasBlendAdditiveBit: never,
        hasBlendMultiplicativeBit: never,
        hasIsInvertedMaskBit: never,
      },
    },
  })
})(false)
