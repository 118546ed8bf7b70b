/*
 * Checks the camera and lens arithmetic on plain numbers, without a page. Clamping and zooming are
 * tried at their limits and about a cursor, a glide is stepped by hand until it arrives, and a
 * point taken back through the lens is projected forward again to see that it returns. Points
 * count from the centre of the view, so negative ones lie to the left or above.
 */
import { expect, test } from 'vitest'
import { clampCamera, easeCamera, type INITIAL_CAMERA, MAP_SIZE, MAX_ZOOM, MIN_ZOOM, zoomCamera } from './camera'
import { getMapLens, unprojectMapPoint } from './lens'

const VIEW = { width: 1920, height: 1080 }

test.each([
  ['a view of the picture’s own form leaves no room at zoom 1', MAP_SIZE, { x: 50, y: -50, zoom: 1 }, { x: 0, y: 0 }],
  ['a wide view only moves up and down', { width: 1672, height: 441 }, { x: 50, y: -900, zoom: 1 }, { x: 0, y: -250 }],
  ['a tall view only moves sideways', { width: 672, height: 941 }, { x: 900, y: 50, zoom: 1 }, { x: 500, y: 0 }],
])('%s', (_, view, camera, expected) => {
  const { x, y } = clampCamera(camera, view)
  expect(x).toBeCloseTo(expected.x)
  expect(y).toBeCloseTo(expected.y)
})

test('the point under the cursor stays there while the map zooms', () => {
  const cursor = { x: 200, y: -100 }
  // Undoes the shift and the zoom, which gives the spot of the picture under the cursor as
  // measured at zoom 1.
  const seen = ({ x, y, zoom }: typeof INITIAL_CAMERA) => [(cursor.x - x) / zoom, (cursor.y - y) / zoom]
  const closer = zoomCamera({ x: 30, y: 10, zoom: 1.5 }, VIEW, 1.22, cursor)
  expect(closer.zoom).toBeCloseTo(1.83)
  const [x, y] = seen({ x: 30, y: 10, zoom: 1.5 })
  expect(seen(closer)).toEqual([expect.closeTo(Number(x)), expect.closeTo(Number(y))])
})

test.each([
  ['in', MAX_ZOOM, 1.22],
  ['out', MIN_ZOOM, 1 / 1.22],
])('zooming %s at the limit moves nothing', (_, zoom, factor) => {
  const camera = clampCamera({ x: 120, y: 80, zoom }, VIEW)
  expect(zoomCamera(camera, VIEW, factor, { x: 300, y: 200 })).toEqual(camera)
})

test('a glide covers a fifth of the way in a frame, half after a pause, and then arrives', () => {
  const start = { x: 0, y: 0, zoom: 1 }
  const target = { x: 1000, y: 0, zoom: 2 }
  expect(easeCamera(start, target, 16).x).toBeCloseTo(212.4, 0)
  expect(easeCamera(start, target, 5000).x).toBeCloseTo(511.5, 0)
  let camera = start
  let frames = 0
  // Compared by identity, since `easeCamera` hands back the target object itself on arrival. At 16
  // ms a frame the 1000 px shrink below 0.35 px in the 34th frame.
  while (camera !== target && frames < 100) {
    camera = easeCamera(camera, target, 16)
    frames++
  }
  expect(frames).toBeLessThan(40)
})

test('the tilted map fills the view, and a point seen through the lens is found again', () => {
  const lens = getMapLens(VIEW)
  expect(lens).toMatchObject({ distance: expect.closeTo(1382.4), scale: expect.closeTo(1.0393, 4) })
  // The top edge of the plane is seen at the top edge of the view; all other edges lie outside.
  expect(unprojectMapPoint({ x: 0, y: -540 }, lens).y).toBeCloseTo(-540)
  for (const y of [-540, 540]) expect(unprojectMapPoint({ x: 960, y }, lens).x).toBeLessThan(960)
  expect(unprojectMapPoint({ x: 0, y: 540 }, lens).y).toBeLessThan(540)

  const { x, y } = unprojectMapPoint({ x: 400, y: 300 }, lens)
  // Projects forward as the CSS transform does: the tilt brings a point of the lower half nearer,
  // so it is divided by less than 1.
  const depth = 1 - (lens.scale * y * Math.sin(lens.tilt)) / lens.distance
  expect((lens.scale * x) / depth).toBeCloseTo(400)
  expect((lens.scale * y * Math.cos(lens.tilt)) / depth).toBeCloseTo(300)
})
