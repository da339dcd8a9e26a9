import { onde } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import { ehMes, type Mes } from '@/data/calendario/dias'
import { useColecaoConferida } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { juntarLancamentos, lancamentosPorPessoa } from './lancamentosDoMes'
import type { LancamentoDaConta, LancamentoDaPrevia } from './tipos'

interface Pedido {
  competencia: Mes
  empresaId?: string | null
  funcionarioId?: string
  ativo?: boolean
}

export interface LancamentosDoMes {
  porPessoa: Map<string, LancamentoDaConta[]>
  /** Tudo o que se leu: também os cancelados, os de outras empresas e os recorrentes de outros meses. */
  gravados: LancamentoDaPrevia[]
  carregando: boolean
  erro: string | null
  semAcesso: boolean
}

const NAO_LEU = 'Não foi possível ler os lançamentos do mês ou o 13º fechado — a folha não pode ser conferida assim.'

export function useLancamentosDoMes({ competencia, empresaId, funcionarioId, ativo = true }: Pedido): LancamentosDoMes {
  const colecao = ativo && ehMes(competencia) ? 'lancamentos_previa' : semColecao
  const daPessoa = funcionarioId ? [onde('funcionarioId', '==', funcionarioId)] : []
  const doMes = useColecaoConferida<LancamentoDaPrevia>(colecao, onde('competencia', '==', competencia), ...daPessoa)
  const recorrentes = useColecaoConferida<LancamentoDaPrevia>(colecao, onde('recorrente', '==', true), ...daPessoa)
  const carregando = doMes.loading || recorrentes.loading
  const erro = doMes.error || recorrentes.error ? NAO_LEU : null
  const semAcesso = !!doMes.semAcesso

  return useMemo(() => {
    const gravados = carregando || erro ? [] : juntarLancamentos(doMes.data, recorrentes.data)
    return { porPessoa: lancamentosPorPessoa(gravados, competencia, empresaId), gravados, carregando, erro, semAcesso }
  }, [doMes.data, recorrentes.data, competencia, empresaId, carregando, erro, semAcesso])
}
