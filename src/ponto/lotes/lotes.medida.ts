/*
 * Measures how the batch presence preview of one month behaves as the stored data grows, feeding
 * it straight from the measuring collection.
 */
import { DIA_DAS_MEDIDAS, medirCrescimento } from '@ferramentas/medidas/empresaGrande'
import type { Medir } from '@ferramentas/medidas/medida'
import { type PedidoDaPrevia, previaDoLote } from './presenca/previaDoLote'

export const medir: Medir = () =>
  medirCrescimento('a prévia de um mês de presença em lote', acervo => {
    const pedido: PedidoDaPrevia = {
      de: `${DIA_DAS_MEDIDAS.slice(0, 7)}-01`,
      ate: DIA_DAS_MEDIDAS,
      hoje: DIA_DAS_MEDIDAS,
      pontos: [],
      funcionarios: acervo('funcionarios'),
      escalas: acervo('escalas'),
      postos: acervo('postos'),
      contratos: acervo('contratos'),
      ocorrencias: acervo<never>('ocorrencias'),
      ferias: acervo<never>('ferias'),
      ajustes: acervo<never>('frequencia_ajustes'),
    }
    // The request is built before this function exists, so calling it runs the preview alone.
    return () => previaDoLote(pedido)
  })
