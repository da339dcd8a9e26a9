import { diaEMes } from '@/data/calendario/textos'
import { emLista } from '@/data/texto/basico'
import { diariaPorPagarDoId, podeSerDaNoite } from '@/noites/livros/diariasPorPagar'
import type { Despesa } from '../../despesa'
import { nomeAparece } from '../linhas/memo'
import { conjuntosPorSoma, paraCombinar } from './combinacoes'
import type { TransacaoDoExtrato } from './tipos'

/** Cada diária uma vez, como o arquivo a pagaria; ou inteira, que é como muitos a pagam pelo celular. */
function daFila(despesas: readonly Despesa[], inteiras: boolean): Despesa[] {
  const porDiaria = new Map<string, Despesa>()
  for (const despesa of despesas) {
    const diaria = diariaPorPagarDoId(despesa.id)
    if (!diaria || (diaria.inteira && !inteiras)) continue
    // A que não tem desconto só se mostra de uma maneira.
    if (diaria.inteira || !porDiaria.has(diaria.presencaId)) porDiaria.set(diaria.presencaId, despesa)
  }
  return [...porDiaria.values()]
}

/** Quem trabalhou várias noites recebe muitas vezes um Pix só, que não tem o valor de nenhuma. */
export function procuradorDeDiariasJuntas(despesas: readonly Despesa[]) {
  const doDono = (quais: readonly Despesa[]) =>
    conjuntosPorSoma(quais.map(um => paraCombinar('despesa', um, um.dataVencimento!)))
  const conjuntos = doDono(daFila(despesas, false))
  const inteiros = despesas.some(({ id }) => diariaPorPagarDoId(id)?.inteira) ? doDono(daFila(despesas, true)) : null
  return ({
    data,
    valorCentavos,
    memo,
  }: Pick<TransacaoDoExtrato, 'data' | 'valorCentavos' | 'memo'>): { texto: string }[] => {
    const acharEm = (quais: typeof conjuntos | null) =>
      quais
        ?.get(-valorCentavos)
        ?.find(um => nomeAparece(um[0]!.donoNome, memo) && um.every(diaria => podeSerDaNoite(diaria.data, data)))
    const comDesconto = acharEm(conjuntos)
    const juntas = comDesconto ?? acharEm(inteiros)
    if (!juntas) return []
    const noites = emLista(juntas.map(diaria => diaEMes(diaria.data)).sort())
    const inss = comDesconto ? '' : ' sem o desconto do INSS'
    const texto = `Somam este valor as diárias de ${juntas[0]!.donoNome} por pagar${inss}, de ${noites}: case-as em "Este pagamento cobre mais de um lançamento".`
    return [{ texto }]
  }
}
