// All that is fetched with the first page that has a save grid or a CG gallery in the layout of a theme.
export { SelectedShellGalleryEmpty as GalleryEmpty } from './selected-empty'
export { SelectedShellGalleryLayout as GalleryLayout } from './selected-gallery'
export { SelectedShellSaveLayout as SaveLayout } from './selected-save'
