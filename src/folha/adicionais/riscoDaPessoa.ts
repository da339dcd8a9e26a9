/*
 * Answers, for one person, which post's risk sets the hazard pay of a given day. Building the
 * reader prepares two lookups once: the posts held and the posts left because of a leave. A call
 * asks the second first, falls back to the first, and prices the candidates with adicionaisDaFicha
 * on that day's record. With nothing to choose between, it returns the received post's risk.
 */
import { fichaNaData } from '@/cadastro/contrato/vigenciaContratual'
import type { Funcionario } from '@/cadastro/tipos'
import type { BaseParaCalculo } from '@/data/base/linhas'
import type { Dia } from '@/data/calendario/dias'
import type { Ausencia } from '@/escalas/jornada/ausenciasPorDia'
import { postosDeEmpregado } from '@/escalas/jornada/lotacaoNoPeriodo'
import { type RiscoComNome, riscoComNome } from '@/escalas/postos/riscoDoPosto'
import type { Lotacao } from '@/escalas/tipos'
import type { AjustesDoRisco } from './adicionaisDeRisco'
import { postosDeixadosNaLicenca } from './postosDeixadosNaLicenca'
import { adicionaisDaFicha } from './remuneracaoContratual'

interface RiscosDosPostos {
  riscos: ReadonlyMap<string, RiscoComNome>
  postos: ReadonlyMap<string, { nome?: string }>
  config: AjustesDoRisco
  baseLegal: BaseParaCalculo
}

/**
 * O risco pelo qual se paga cada dia da pessoa. De quem está em vários postos, é o do que dá mais, e por inteiro: basta passar nele
 * parte do dia. Dos outros, o do posto recebido.
 */
export function leitorDoRisco(
  { riscos, postos, config, baseLegal }: RiscosDosPostos,
  ficha: Funcionario,
  lotacoes: readonly Lotacao[],
  ausencias?: readonly Ausencia[],
) {
  const postosEm = postosDeEmpregado(lotacoes, ficha)
  const deixadosEm = postosDeixadosNaLicenca(lotacoes, ficha, ausencias)
  const riscoDe = (postoId: string | null | undefined) =>
    riscoComNome(postoId, riscos.get(postoId ?? ''), postos.get(postoId ?? '')?.nome)
  return (dia: Dia, postoId: string | null | undefined): RiscoComNome | null => {
    // The flag matters: with another post, a leave counts up to its last day and not to the end of
    // that month.
    const deixados = deixadosEm(dia, !!postoId)
    const emVarios = deixados.length ? deixados : (postosEm?.(dia) ?? [])
    // Even one left post goes past this return, which would answer with postoId alone.
    if (!deixados.length && emVarios.length < 2) return riscoDe(postoId)
    const noDia = fichaNaData(ficha, dia)
    const valor = (risco: RiscoComNome) => adicionaisDaFicha(noDia, config, risco, dia, baseLegal).total
    const [primeiro, ...outros] = emVarios.flatMap(posto => riscoDe(posto) ?? [])
    // Strictly greater, so a tie keeps the earlier post.
    return primeiro ? outros.reduce((maior, outro) => (valor(outro) > valor(maior) ? outro : maior), primeiro) : null
  }
}
