import { diaEMes } from '@/data/calendario/textos'
import { emLista } from '@/data/texto/basico'
import { diariaPorPagarDoId, podeSerDaNoite } from '@/noites/livros/diariasPorPagar'
import type { Despesa } from '../../despesa'
import { nomeAparece } from '../linhas/memo'
import { conjuntosPorSoma, paraCombinar } from './combinacoes'
import type { TransacaoDoExtrato } from './tipos'

/** Quem trabalhou várias noites recebe muitas vezes um Pix só, que não tem o valor de nenhuma. */
export function procuradorDeDiariasJuntas(despesas: readonly Despesa[]) {
  const daFila = despesas.filter(({ id }) => diariaPorPagarDoId(id)?.inteira === false)
  const conjuntos = conjuntosPorSoma(daFila.map(um => paraCombinar('despesa', um, um.dataVencimento!)))
  return ({
    data,
    valorCentavos,
    memo,
  }: Pick<TransacaoDoExtrato, 'data' | 'valorCentavos' | 'memo'>): { texto: string }[] => {
    const juntas = conjuntos
      .get(-valorCentavos)
      ?.find(um => nomeAparece(um[0]!.donoNome, memo) && um.every(diaria => podeSerDaNoite(diaria.data, data)))
    if (!juntas) return []
    const noites = emLista(juntas.map(diaria => diaEMes(diaria.data)).sort())
    const texto = `Somam este valor as diárias de ${juntas[0]!.donoNome} por pagar, de ${noites}: case-as em "Este pagamento cobre mais de um lançamento".`
    return [{ texto }]
  }
}
