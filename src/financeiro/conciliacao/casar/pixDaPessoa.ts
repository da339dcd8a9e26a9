/*
 * Finds which offers an outgoing statement line may have paid, by amount and by the person's name
 * in the memo. The offers are indexed once by amount and first word of the name; the returned
 * function looks up each memo word there, confirms the name with nomeAparece, applies a date test
 * and puts the nearest day first.
 */
import { agruparPor } from '@/data/empresa/agruparPor'
import type { Despesa } from '@/data/lancamentos/despesa'
import { palavras } from '@/data/texto/basico'
import { ehDiariaPorPagar, podeSerDaNoite } from '@/eventos/livros/diariasPorPagar'
import { nomeAparece } from '../linhas/memo'
import type { Achada, Oferta } from './agendaDeTitulos'
import type { TransacaoDoExtrato } from './tipos'
import { distanciaEmDias, ehDosEventos, JANELA_DE_DIAS } from './titulo'

/** Numa noite, dezenas de pessoas recebem o mesmo valor: de quem é cada Pix, di-lo o nome que o banco escreve na linha. */
export function pixPelaPessoa<T extends Oferta>(ofertas: readonly T[], despesas: readonly Despesa[]) {
  const nomes = new Map(despesas.filter(ehDosEventos).map(um => [um.id, um.fornecedorNome ?? '']))
  const chave = (valorCentavos: number, palavra = '') => `${valorCentavos}:${palavra}`
  const porNome = agruparPor(
    ofertas.filter(({ id }) => nomes.get(id)),
    ({ id, valorCentavos }) => chave(valorCentavos, palavras(nomes.get(id)!)[0]),
  )
  return (linha: Pick<TransacaoDoExtrato, 'data' | 'memo' | 'valorCentavos'>): Achada<T>[] => {
    const { data, memo, valorCentavos } = linha
    if (valorCentavos >= 0 || !porNome.size) return []
    // Debits are negative, so -15000 looks up keys that begin with 15000; the Set keeps a word
    // repeated in the memo from returning the same offer twice.
    return [...new Set(palavras(memo))]
      .flatMap(palavra => porNome.get(chave(-valorCentavos, palavra)) ?? [])
      .filter(({ id }) => nomeAparece(nomes.get(id)!, memo))
      .map(oferta => ({ oferta, distanciaDias: distanciaEmDias(oferta.data, data) }))
      .filter(({ oferta, distanciaDias }) =>
        ehDiariaPorPagar(oferta) ? podeSerDaNoite(oferta.data, data) : distanciaDias <= JANELA_DE_DIAS,
      )
      .sort((a, b) => a.distanciaDias - b.distanciaDias)
  }
}
