/*
 * Builds the payroll context for one month from a function that returns plain record lists,
 * applying the searches' own filters in memory. The month's records are gathered first, because
 * the time-clock period is worked out from registros.fechadas; punches, occurrences, adjustments
 * and holidays are then read around that period and grouped by person. Both halves go to the
 * context builder, along with a legal base that is given no published entries.
 */
import { passaNosFiltros } from '@nuvem/comum/consulta'
import type { DadosCrus } from '@nuvem/comum/valores'
import type { Ferias, Ocorrencia } from '@/afastamentos/tipos'
import { baseComPublicadas } from '@/data/base/fonte'
import { somarDias } from '@/data/calendario/dias'
import { limitesDoPeriodo } from '@/data/calendario/fuso'
import type { Busca } from '@/escalas/batidas/batidasReunidas'
import { buscasDoPonto, porPessoa } from '@/escalas/batidas/registrosDoPonto'
import type { Extra } from '@/escalas/tipos'
import { reunirDiarias } from '@/ponto/frequencia/diariasReunidas'
import type { AjusteDeFrequencia, Batida } from '@/ponto/tipos'
import { type ContextoDaFolha, type MesPedido, montadorDoContexto } from './contexto'
import { buscasDaFolha, periodoDoPonto, type RegistrosDaFolha } from './registrosDaFolha'

type Acervo = <T extends { id: string }>(colecao: string) => T[]

/** O contexto tirado de listas soltas, sem banco e com a base legal embutida: o da demonstração e dos testes. */
export function contextoDoAcervo(acervo: Acervo, pedido: MesPedido): ContextoDaFolha {
  const buscar = <T extends { id: string }>({ colecao, filtros }: Busca) =>
    acervo<T>(colecao).filter(dados => passaNosFiltros(filtros, { id: dados.id, dados: dados as DadosCrus }))
  const listas = Object.entries(buscasDaFolha(pedido.competencia)).map(([nome, busca]) => [nome, buscar(busca)])
  const diarias = reunirDiarias(acervo<Extra>('extras'))
  // The two fixed keys come after the spread, so they win over a search of the same name. The cast
  // means the compiler does not check the search names against RegistrosDaFolha.
  const registros = { ...Object.fromEntries(listas), diarias, biblioteca: acervo('convencoes') } as RegistrosDaFolha
  const periodo = periodoDoPonto(pedido.competencia, registros.fechadas)
  const buscas = buscasDoPonto(periodo)
  // Punches are read two days beyond each end, so a period starting on 2026-06-10 reads from
  // 2026-06-08. Both limits are inclusive.
  const { de, ate } = limitesDoPeriodo({ de: somarDias(periodo.de, -2), ate: somarDias(periodo.ate, 2) })
  const ponto = {
    pontos: porPessoa(acervo<Batida>('pontos').filter(({ data }) => data >= de && data <= ate)),
    ocorrencias: porPessoa(buscar<Ocorrencia>({ ...buscas.ocorrencias, colecao: 'ocorrencias' })),
    ajustes: porPessoa(buscar<AjusteDeFrequencia>(buscas.ajustes)),
    ferias: porPessoa(buscar<Ferias>(buscas.ferias)),
  }
  return montadorDoContexto()(pedido, registros, ponto, baseComPublicadas([]))
}
