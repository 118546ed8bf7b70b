import { Extension, meta } from '@qev-studio/sdk'

export class Ferrowick extends Extension {
  static override meta = meta({ id: 'ferrowick', label: '费洛维克' })
}
