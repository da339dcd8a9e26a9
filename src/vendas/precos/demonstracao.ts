import { documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import type { ParametrosDoPreco } from '@/folha/parametros/formacaoDoPreco'
import { PRECIFICACAO_PADRAO } from './parametros'

const POR_DIA: Readonly<Record<string, number>> = { transporte: 1_400, refeicao: 3_650 }

/** O que a empresa acertou na formação do preço: os vales e o divisor da convenção. */
const comercial: Partial<ParametrosDoPreco> = {
  divisor12x36: 220,
  insumos: PRECIFICACAO_PADRAO.insumos.map(insumo => {
    const valorDiaCentavos = POR_DIA[insumo.id!]
    return valorDiaCentavos ? { ...insumo, valorDiaCentavos } : insumo
  }),
}

export const parte: ParteDaDemonstracao = {
  depoisDe: ['cadastro'],
  gerar: () => [documento('config', { id: 'dp', comercial })],
}
