/*
 * Keeps the state of the batch screen and rebuilds its lines from one of three sources: a
 * spreadsheet, one form applied to several people, or a copy of the previous month. Whatever the
 * source, the result has the same shape, with missing counts filled in. The lines are derived and
 * not stored, so any change to the month, form or selection gives a new batch.
 */
import { useMemo, useState } from 'react'
import { mesAnterior } from '@/data/calendario/dias'
import { mesBr, quantidadeComNome } from '@/data/calendario/textos'
import { entradaDoFormulario, FORMULARIO_EM_BRANCO } from '../formulario'
import { lancamentoDaLinha } from '../lancamentoDaLinha'
import { alcancaOMes, ehDaEmpresa } from '../lancamentosDoMes'
import { type LancamentosDoMes, useLancamentosDoMes } from '../useLancamentosDoMes'
import type { MesDeLancar } from '../useMesDeLancar'
import { copiarDoMesAnterior } from './copiarDoMesAnterior'
import type { PlanilhaLida } from './EscolhaDaPlanilha'
import { lerPlanilhaDeLancamentos } from './lerPlanilhaDeLancamentos'
import { marcarRepetidos, type ResultadoDoLote } from './marcarRepetidos'

export type FonteDoLote = 'planilha' | 'pessoas' | 'copia'

type Lote = Partial<ResultadoDoLote> & { erroDoArquivo?: string | null; nota?: string }

/**
 * The error is tested before loading, and both before the copy: until the entries have arrived, an
 * empty list would wrongly read as a month with nothing to copy.
 */
function daCopia({ gravados, carregando, erro }: LancamentosDoMes, { pessoas, contexto, folha }: MesDeLancar): Lote {
  const anterior = mesAnterior(contexto.competencia)
  if (erro) return { erroDoArquivo: erro }
  if (carregando) return { nota: `Lendo os lançamentos de ${mesBr(anterior)}…` }
  // Entries of other companies are removed before the copy, so they do not inflate the foraDaCopia
  // count either.
  const deLa = gravados.filter(gravado => alcancaOMes(gravado, anterior) && ehDaEmpresa(gravado, folha.empresaId))
  const copia = copiarDoMesAnterior(deLa, anterior, pessoas, contexto)
  const deFora = quantidadeComNome(copia.foraDaCopia, 'ficou', 'ficaram')
  const nota = [
    copia.linhas.length
      ? `Os lançamentos avulsos de ${mesBr(anterior)}, com os mesmos valores.`
      : `Não há lançamento avulso em ${mesBr(anterior)} para copiar.`,
    copia.foraDaCopia > 0 && `${deFora} de fora: cancelados, diferenças e os que já repetem sozinhos não se copiam.`,
  ]
  // The second sentence is false when nothing was left out, and the filter drops it.
  return { ...copia, nota: nota.filter(Boolean).join(' ') }
}

/** As linhas se refazem a cada mudança: o que acabou de ser gravado passa a aparecer como repetido. */
export function useLote(mes: MesDeLancar, fonte: FonteDoLote) {
  const [planilha, setPlanilha] = useState<PlanilhaLida | null>(null)
  const [form, mudar] = useState(FORMULARIO_EM_BRANCO)
  // A ReadonlySet has to be replaced, not changed in place: React compares by identity and would
  // not see the change.
  const [escolhidas, setEscolhidas] = useState<ReadonlySet<string>>(new Set())
  // Hooks must run on every render, so the call stays unconditional and ativo tells whether this
  // source is in use.
  const anteriores = useLancamentosDoMes({
    competencia: mesAnterior(mes.contexto.competencia),
    ativo: fonte === 'copia',
  })
  const { daEmpresa, empresasComRubrica } = mes.rubricas
  // Each option travels with its company, because lancamentoDaLinha refuses a rubrica that belongs
  // to another company of the group.
  const rubricas = useMemo(
    () => empresasComRubrica.flatMap(empresaId => daEmpresa(empresaId).opcoes.map(opcao => ({ opcao, empresaId }))),
    [empresasComRubrica, daEmpresa],
  )

  const lote = useMemo((): Lote => {
    const { pessoas, contexto } = mes
    if (fonte === 'copia') return daCopia(anteriores, mes)
    if (fonte === 'planilha') return planilha ? lerPlanilhaDeLancamentos(planilha.linhas, pessoas, contexto) : {}
    const entrada = entradaDoFormulario(form, rubricas)
    // Lines follow the order of pessoas, not the order of choosing, and a chosen id that has left
    // the list gives no line.
    const linhas = pessoas
      .filter(({ id }) => escolhidas.has(id))
      .map(pessoa => ({ pessoa, ...lancamentoDaLinha(pessoa, entrada, contexto) }))
    return marcarRepetidos(linhas, contexto)
  }, [mes, fonte, anteriores, planilha, form, rubricas, escolhidas])

  // The defaults come before the spread, so a batch with just a note or an error still has an
  // empty list and zero counts.
  return {
    lote: { linhas: [], prontos: 0, recusados: 0, repetidos: 0, ...lote },
    planilha,
    setPlanilha,
    form,
    mudar,
    rubricas,
    escolhidas,
    setEscolhidas,
  }
}
