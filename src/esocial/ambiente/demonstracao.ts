import { SERVICOS } from '@/cadastro/demonstracao/empresas'
import { documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import type { ConfigDoEsocial } from '../ambiente'
import { COLECOES_DO_ESOCIAL } from '../eventos/colecoes'

export const parte: ParteDaDemonstracao = {
  depoisDe: ['cadastro'],
  gerar: () => [documento<ConfigDoEsocial>(COLECOES_DO_ESOCIAL.config, { id: SERVICOS, ambiente: 'falso' })],
}
