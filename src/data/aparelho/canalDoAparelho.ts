import { ehAplicativoNativo } from '@nuvem/cliente/aparelho'
import { ehCelularOuTablet } from '../pdf/entrega'

export type CanalDoAparelho = 'app' | 'web-computador' | 'web-celular'

/** De que aparelho se decide: fica escrito nas aprovações. */
export function canalDoAparelho(): CanalDoAparelho {
  try {
    if (ehAplicativoNativo()) return 'app'
    return ehCelularOuTablet(navigator) ? 'web-celular' : 'web-computador'
  } catch {
    return 'web-computador'
  }
}
