/*
 * Joins the separate records of a work accident into one entry per continuous stretch for each
 * person. Absence groups and INSS periods are first brought to the same shape, then sorted by
 * start and merged when no day of return lies between them. The merged list is what the two
 * helpers at the end work from: one tells whether the person died on the first day, the other
 * finds the accident by the group that opens it.
 */
import { dataDaSaida, morreu } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import type { Ausencia } from '@/escalas/jornada/ausenciasPorDia'
import { normalizarPeriodo } from '@/escalas/jornada/escalaZerada'
import { SEM_FIM } from '@/escalas/jornada/lotacoesVividas'
import { MOTIVO_DO_ACIDENTE } from '@/escalas/jornada/motivosDeAusencia'
import type { PeriodoZerado } from '@/escalas/tipos'
import type { AfastamentoInss } from '../inss/acompanhamento'
import { agruparAusencias, type PeriodoDeAusencia } from './agruparAusencias'

export interface AcidenteDeTrabalho {
  /**
   * Merging compares this id, so stretches of different people stay apart even on the same dates.
   */
  funcionarioId: string
  de: Dia
  ate: Dia
  catEmitidaEm?: Dia | null
  /** Do mais antigo ao mais novo; nenhum, se entrou logo como escala zerada. */
  lancamentos: PeriodoDeAusencia[]
}

interface Registros {
  ausencias: readonly Ausencia[]
  zerados: readonly (PeriodoZerado & { funcionarioId: string })[]
  acompanhamentos?: readonly AfastamentoInss[]
}

/**
 * The end is the later of the group's `ate` and the last record's `dataFim`. Example: 2026-03-02
 * and 2026-03-10 sort to give 2026-03-10. An undefined `dataFim` becomes an empty string, which
 * sorts first and leaves `ate` in place.
 */
const doLancamento = (lancamento: PeriodoDeAusencia): AcidenteDeTrabalho => {
  const { de, itens } = lancamento
  const { funcionarioId, dataFim = '' } = itens.at(-1)!
  const catEmitidaEm = itens.find(dia => dia.catEmitidaEm)?.catEmitidaEm
  return { funcionarioId, de, ate: [lancamento.ate, dataFim].sort()[1]!, catEmitidaEm, lancamentos: [lancamento] }
}

/** O que se segue sem um dia de volta é o mesmo acidente, com uma CAT só, esteja ela em que atestado estiver. */
export function acidentesDeTrabalho({ ausencias, zerados, acompanhamentos = [] }: Registros): AcidenteDeTrabalho[] {
  // Follow-ups share their id with the zeroed period, which is how its CAT date is found.
  const acompanhamentoDe = mapaPorId(acompanhamentos)
  const lancados = agruparAusencias(ausencias.filter(({ motivo }) => motivo === MOTIVO_DO_ACIDENTE)).map(doLancamento)
  const noInss = zerados.flatMap((periodo): AcidenteDeTrabalho | [] => {
    // False for other reasons, and such periods are dropped by returning an empty list to
    // `flatMap`.
    const datas = periodo.motivo === 'inss-acidente' && normalizarPeriodo(periodo)
    if (!datas) return []
    const { id, funcionarioId } = periodo
    const catEmitidaEm = acompanhamentoDe.get(id)?.inss?.catEmitidaEm
    return { funcionarioId, de: datas.inicio, ate: datas.fim ?? SEM_FIM, catEmitidaEm, lancamentos: [] }
  })
  const acidentes: AcidenteDeTrabalho[] = []
  // Merging only looks back, so the parts must come in order of start, whichever source they are
  // from.
  for (const parte of [...lancados, ...noInss].sort((a, b) => a.de.localeCompare(b.de))) {
    // People are interleaved in the sorted list, so the last entry overall may belong to someone
    // else.
    const anterior = acidentes.findLast(({ funcionarioId }) => funcionarioId === parte.funcionarioId)
    // With a previous end of 2026-03-10, a start on the 11th gives the 10th, which is not later,
    // so they merge. A start on the 12th gives the 11th and opens a new accident.
    if (!anterior || somarDias(parte.de, -1) > anterior.ate) {
      acidentes.push(parte)
      continue
    }
    // A part that lies wholly inside the previous stretch must not shorten it.
    if (parte.ate > anterior.ate) anterior.ate = parte.ate
    // The first date found is kept; later parts only fill a gap.
    anterior.catEmitidaEm ||= parte.catEmitidaEm
    // Appending in order of start keeps the oldest group first, and `acidenteQueComecaEm` looks
    // only at that position.
    anterior.lancamentos.push(...parte.lancamentos)
  }
  return acidentes
}

/** A pessoa morreu no dia do acidente. */
export const foiFatal = (
  { de }: Pick<AcidenteDeTrabalho, 'de'>,
  ficha: Pick<Funcionario, 'desligamentoEm' | 'motivoDesligamento'> | null | undefined,
): boolean => !!ficha && morreu(ficha) && dataDaSaida(ficha) === de

/** O acidente que começa neste lançamento; nada, se ele só prolonga outro. */
export const acidenteQueComecaEm = (
  acidentes: readonly AcidenteDeTrabalho[],
  grupoId: string,
): AcidenteDeTrabalho | undefined => acidentes.find(({ lancamentos }) => lancamentos[0]?.grupoId === grupoId)
