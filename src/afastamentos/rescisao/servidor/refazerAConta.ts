import type { z } from 'zod'
import type { BaseParaCalculo } from '@/data/base/linhas'
import { termoDeRescisaoCongelado } from '@/esocial/eventos/termoDeRescisaoCongelado'
import { RecusaDoEsocial } from '@/esocial/pendencia'
import { calcularRescisao } from '../calcularRescisao'
import { PAGAMENTO_INVALIDO } from '../rescisaoConfirmada'
import type { EntradaDaRescisao } from '../termo'
import type { origemDoDesligamento } from './origemDoDesligamento'

interface TermoEnviado {
  origem: z.output<typeof origemDoDesligamento>
  pagamentoEm?: string | null
}

const valoresDo = ({ verbas, ...totais }: Omit<TermoEnviado['origem'], 'calculo' | 'congeladoEm'>) =>
  JSON.stringify([
    verbas.map(({ id, tipo, centavos }) => [id, tipo, centavos]),
    [totais.proventosCentavos, totais.descontosCentavos, totais.liquidoCentavos],
  ])

export function refazerAConta({ origem: enviada, pagamentoEm }: TermoEnviado, baseLegal: BaseParaCalculo) {
  const calculo: EntradaDaRescisao = { ...enviada.calculo, pagamentoEm: pagamentoEm || null }
  const termo = calcularRescisao(calculo, baseLegal)
  if (!termo.verbas.length || valoresDo(termo) !== valoresDo(enviada))
    throw new RecusaDoEsocial('As contas do termo não conferem com as do servidor. Feche o acerto e abra-o de novo.')
  const origem = termoDeRescisaoCongelado(termo, calculo, enviada.congeladoEm, { pagamentoEm })
  if (!origem) throw new RecusaDoEsocial(PAGAMENTO_INVALIDO)
  return { termo, origem }
}
