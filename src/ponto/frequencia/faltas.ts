/*
 * Turns assessed days into the list of unjustified absences, each with its age and urgency, and
 * words the summaries shown for them. faltasEmAberto creates the entries, oldest first;
 * separarPorConfirmar then splits off those that cannot be confirmed, and the remaining functions
 * group, rate or describe whatever list they receive. The grouping keeps the order it is given, so
 * callers should pass a list that is already sorted.
 */
import { type Dia, diasEntre } from '@/data/calendario/dias'
import { diaEMes, quantidadeComNome } from '@/data/calendario/textos'
import { compararTexto, emLista } from '@/data/texto/basico'
import { chaveDoDia } from '@/escalas/agenda/celulas'
import { porPessoa } from '@/escalas/batidas/registrosDoPonto'
import type { DiaApurado } from './apurarMes'

export const DIAS_PARA_ATENCAO = 3
export const DIAS_PARA_CRITICA = 15

export type UrgenciaDaFalta = 'recente' | 'atencao' | 'critica'

export interface PessoaNomeada {
  funcionarioId: string
  funcionarioNome: string
}

export interface PessoaApurada extends PessoaNomeada {
  dias: readonly Pick<DiaApurado, 'data' | 'status'>[]
}

export interface PessoaNaoApurada extends PessoaNomeada {
  motivo: string
}

export interface FaltaEmAberto extends PessoaNomeada {
  data: Dia
  diasEmAberto: number
  urgencia: UrgenciaDaFalta
}

/**
 * dias follows the order of the absences received, and urgencia is the worst among them.
 */
export interface FaltasDaPessoa extends PessoaNomeada {
  dias: Dia[]
  /** Os da falta mais antiga. */
  diasEmAberto: number
  urgencia: UrgenciaDaFalta
}

/**
 * Both limits belong to the higher level: 2 days are 'recente', 3 are 'atencao', 14 still are, and
 * 15 are 'critica'.
 */
const urgenciaDe = (dias: number): UrgenciaDaFalta =>
  dias >= DIAS_PARA_CRITICA ? 'critica' : dias >= DIAS_PARA_ATENCAO ? 'atencao' : 'recente'

export const daMaisAntiga = (a: FaltaEmAberto | FaltasDaPessoa, b: FaltaEmAberto | FaltasDaPessoa): number =>
  b.diasEmAberto - a.diasEmAberto || compararTexto(a.funcionarioNome, b.funcionarioNome)

/** Os dias que ninguém justificou até `referencia`. */
export function faltasEmAberto(pessoas: readonly PessoaApurada[], referencia: Dia): FaltaEmAberto[] {
  const faltas: FaltaEmAberto[] = []
  for (const { dias, funcionarioId, funcionarioNome } of pessoas)
    for (const { data, status } of dias) {
      // Dates are ISO text, so the comparison is by calendar order; the reference day itself is
      // included, with age 0.
      if (status !== 'falta' || data > referencia) continue
      // From 2026-03-09 to 2026-03-12 is 3 days. When no difference can be worked out, the age
      // falls back to 0 and the absence is still listed.
      const diasEmAberto = Math.max(0, diasEntre(data, referencia) ?? 0)
      faltas.push({ funcionarioId, funcionarioNome, data, diasEmAberto, urgencia: urgenciaDe(diasEmAberto) })
    }
  return faltas.sort(daMaisAntiga)
}

/** À parte, as dos dias em que nada no posto podia dizer que a pessoa veio: talvez só não haja sinal. */
export function separarPorConfirmar(faltas: readonly FaltaEmAberto[], semFonte: ReadonlySet<string>) {
  const porConfirmar = (falta: FaltaEmAberto) => semFonte.has(chaveDoDia(falta.funcionarioId, falta.data))
  return { faltas: faltas.filter(falta => !porConfirmar(falta)), porConfirmar: faltas.filter(porConfirmar) }
}

/**
 * Gives an empty text for an empty list, so the opening words never appear without names.
 */
export const textoPorConfirmar = (porConfirmar: readonly FaltaEmAberto[]): string => {
  const pessoas = faltasPorPessoa(porConfirmar)
  const quem = pessoas.map(({ funcionarioNome, dias }) => `${funcionarioNome}, ${emLista(dias.map(diaEMes))}`)
  return quem.length ? `Sem como confirmar: ${quem.join('; ')}` : ''
}

/**
 * Tries the worst level first and stops at the first one present; an empty list ends as 'recente'.
 */
export const urgenciaGeral = (faltas: readonly Pick<FaltaEmAberto, 'urgencia'>[]): UrgenciaDaFalta =>
  (['critica', 'atencao'] as const).find(pior => faltas.some(({ urgencia }) => urgencia === pior)) ?? 'recente'

export const faltasPorPessoa = (faltas: readonly FaltaEmAberto[]): FaltasDaPessoa[] =>
  [...porPessoa(faltas)].map(([funcionarioId, dela]) => ({
    funcionarioId,
    funcionarioNome: dela[0]!.funcionarioNome,
    dias: dela.map(({ data }) => data),
    diasEmAberto: Math.max(...dela.map(({ diasEmAberto }) => diasEmAberto)),
    urgencia: urgenciaGeral(dela),
  }))

export function resumoDasFaltas(faltas: readonly FaltaEmAberto[]): string {
  if (!faltas.length) return 'Nenhuma falta sem justificativa neste período.'
  // Only the critical ones are counted apart; without them the sentence ends at the total.
  const criticas = faltas.filter(({ urgencia }) => urgencia === 'critica').length
  const quantas = `${quantidadeComNome(faltas.length, 'falta', 'faltas')} sem justificativa`
  return criticas ? `${quantas} — ${criticas} há mais de ${DIAS_PARA_CRITICA} dias` : quantas
}
