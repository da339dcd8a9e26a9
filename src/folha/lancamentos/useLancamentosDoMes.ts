/*
 * Gathers what the month's payroll takes from launches, out of six lists, and hands it over by
 * person. The rights and the month decide first whether there is anything to query; then the six
 * readings are merged into one loading state and one error. Only after that are the launches
 * joined, grouped by person and completed with the 13th-salary deductions. Nothing partial comes
 * out: while loading or after a failure, the result is empty.
 */
import { onde } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import { ehMes, type Mes } from '@/data/calendario/dias'
import { juntarLeituras } from '@/data/leituras/estado'
import { useColecaoConferida } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { type Busca, filtroDaPessoa } from '@/escalas/batidas/batidasReunidas'
import { useAuth } from '@/sessao/contexto'
import { podeVerLancamentosDaPrevia } from '@/sessao/permissoes/direitos'
import { buscasDaFolha, descontosDoDecimo, type RegistroDe } from '../calculo/registrosDaFolha'
import { juntarLancamentos, lancamentosPorPessoa } from './lancamentosDoMes'
import type { LancamentoDaConta, LancamentoDaPrevia } from './tipos'

interface Pedido {
  competencia: Mes
  empresaId?: string | null
  funcionarioId?: string
  ativo?: boolean
}

export interface LancamentosDoMes {
  /** Com o desconto do saldo do 13º. */
  porPessoa: Map<string, LancamentoDaConta[]>
  /** Tudo o que se leu: também os cancelados, os de outras empresas e os recorrentes de outros meses. */
  gravados: LancamentoDaPrevia[]
  carregando: boolean
  erro: string | null
  semAcesso: boolean
}

const NAO_LEU = 'Não foi possível ler os lançamentos do mês ou o 13º fechado — a folha não pode ser conferida assim.'

function useLista<Nome extends keyof RegistroDe>(
  buscas: Record<Nome, Busca> | null,
  nome: Nome,
  funcionarioId?: string,
) {
  // Without buscas the hook still runs, on semColecao: React needs the same hooks in the same
  // order on each render.
  const { colecao = semColecao, filtros = [] } = buscas?.[nome] ?? {}
  // An empty id counts as no id.
  const restricoes = [...filtros, ...filtroDaPessoa(funcionarioId || undefined)].map(filtro => onde(...filtro))
  return useColecaoConferida<RegistroDe[Nome]>(colecao, ...restricoes)
}

export function useLancamentosDoMes({ competencia, empresaId, funcionarioId, ativo = true }: Pedido): LancamentosDoMes {
  const { role, permissoes, isSuperAdmin } = useAuth()
  const semAcesso = !podeVerLancamentosDaPrevia(role, permissoes, isSuperAdmin)
  const buscas = ativo && !semAcesso && ehMes(competencia) ? buscasDaFolha(competencia) : null
  const doMes = useLista(buscas, 'lancamentos', funcionarioId)
  const recorrentes = useLista(buscas, 'recorrentes', funcionarioId)
  // Not narrowed to the person, and neither is fechadas.
  const decimos = useLista(buscas, 'decimos')
  const saldos = useLista(buscas, 'saldosDoDecimo', funcionarioId)
  const fechadas = useLista(buscas, 'fechadas')
  const cobrancas = useLista(buscas, 'cobrancasDoDecimo', funcionarioId)
  const { carregando, erro: falha } = juntarLeituras(doMes, recorrentes, decimos, saldos, fechadas, cobrancas)
  const erro = falha && NAO_LEU

  // Kept in its own memo so that a change in the launches does not redo the deductions.
  const doDecimo = useMemo(() => {
    const lidos = {
      decimos: decimos.data,
      saldosDoDecimo: saldos.data,
      fechadas: fechadas.data,
      cobrancasDoDecimo: cobrancas.data,
    }
    return descontosDoDecimo(lidos, competencia)
  }, [decimos.data, saldos.data, fechadas.data, cobrancas.data, competencia])

  return useMemo(() => {
    // An empty map from here does not mean a month without launches: look at carregando and erro
    // first.
    if (carregando || erro) return { porPessoa: new Map(), gravados: [], carregando, erro, semAcesso }
    const gravados = juntarLancamentos(doMes.data, recorrentes.data)
    const porPessoa = lancamentosPorPessoa(gravados, competencia, empresaId)
    // Someone with deductions and no launch enters the map here. A new array is set, so the list
    // that was there is not changed in place.
    for (const [id, descontos] of doDecimo) porPessoa.set(id, [...(porPessoa.get(id) ?? []), ...descontos])
    return { porPessoa, gravados, carregando, erro, semAcesso }
  }, [doMes.data, recorrentes.data, doDecimo, competencia, empresaId, carregando, erro, semAcesso])
}
