/*
 * Reads the expenses for the filtered period and derives what the list shows. The first memo sorts
 * the accounts, opens the split ones into lines and prepares the situation tests; the second
 * filters those lines and groups them back into accounts. Keeping them apart means a changed
 * filter does not by itself repeat the sorting and splitting.
 */
import { useMemo } from 'react'
import type { Dia } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { passaNaEmpresa } from '@/data/empresa/escopo'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { type Despesa, vencimentoDaDespesa } from '@/data/lancamentos/despesa'
import { useAprovacaoDosPagamentos } from '../../aprovar/useAprovacao'
import { pendenciasDaDespesa } from '../../checkup/pendenciasDaDespesa'
import { useContextoDasPendencias } from '../../checkup/useContextoDasPendencias'
import { abrirRateios, idDaContaDaLinha, type LinhaDaDespesa } from '../../rateio'
import { useDespesas } from '../useDespesas'
import { type FiltrosDasDespesas, passaNosFiltros, periodoALer, temPeriodo, testesDaSituacao } from './filtros'

/** Uma conta rateada paga-se uma vez só: ocupa uma linha, com as partes que o filtro deixou passar. */
export interface ContaNaLista {
  /**
   * The whole account, even when the filter let only some of its parts through.
   */
  conta: Despesa
  partes: LinhaDaDespesa[]
  /**
   * Sum of the parts that passed: of an account split into 600 and 400, a filter that keeps only
   * the first gives 600.
   */
  valorCentavos: number
}

/**
 * An account with no due date compares as empty text and comes first.
 */
const porVencimento = (a: Despesa, b: Despesa) =>
  (vencimentoDaDespesa(a) ?? '').localeCompare(vencimentoDaDespesa(b) ?? '')

export function useListaDeDespesas(filtros: FiltrosDasDespesas, hoje: Dia) {
  const { despesas, carregando, erro } = useDespesas(periodoALer(filtros, hoje))
  const aprovacao = useAprovacaoDosPagamentos(despesas)
  const { situacaoDe } = aprovacao
  const { contexto } = useContextoDasPendencias(hoje)

  const lidas = useMemo(() => {
    // The queue is decided for whole accounts, so the test below turns a line's id back into its
    // account's id before looking it up.
    const naFila = new Set(despesas.flatMap(conta => (situacaoDe(conta).naFila ? conta.id : [])))
    return {
      ...abrirRateios(despesas.toSorted(porVencimento)),
      porId: mapaPorId(despesas),
      testes: testesDaSituacao(hoje, ({ id }) => naFila.has(idDaContaDaLinha(id))),
    }
  }, [despesas, situacaoDe, hoje])

  const filtradas = useMemo(() => {
    const { pendencia } = filtros
    const revisao = { ...contexto, todas: temPeriodo(filtros) }
    // Taken before the situation test and returned beside linhas, so lines outside the chosen
    // situation remain available.
    const deTodaSituacao = lidas.despesas.filter(
      linha =>
        passaNosFiltros(linha, filtros) && (!pendencia || pendenciasDaDespesa(linha, revisao).includes(pendencia)),
    )
    const linhas = deTodaSituacao.filter(lidas.testes[filtros.situacao])
    // The non-null lookup relies on the lines and porId coming from the same despesas: each
    // group's id must lead back to an account that was read.
    const contas = [...agruparPor(linhas, ({ id }) => idDaContaDaLinha(id))].map(
      ([id, partes]): ContaNaLista => ({
        conta: lidas.porId.get(id)!,
        partes,
        valorCentavos: partes.reduce((soma, { valorCentavos }) => soma + valorCentavos, 0),
      }),
    )
    return { deTodaSituacao, linhas, contas }
  }, [lidas, filtros, contexto])

  const { avisos, testes } = lidas
  const { empresaId } = filtros
  // The approval state counts as loading too, because the queue test rests on it. Until both are
  // ready, semNada stays false.
  const lendo = carregando || aprovacao.carregando
  return {
    ...filtradas,
    despesas,
    avisos,
    testes,
    situacaoDe,
    erro,
    carregando: lendo,
    /** Nada em aberto nem pago neste mês, e ninguém pediu outras datas: não há o que filtrar. */
    semNada:
      !lendo &&
      !temPeriodo(filtros) &&
      !despesas.some(conta => !conta.exclusao && passaNaEmpresa(conta.empresaId, empresaId)),
  }
}

export type ListaDeDespesas = ReturnType<typeof useListaDeDespesas>
