/*
 * Works out from the clock-ins and the planned benefit days which days really earned transport or
 * a meal, how many minutes each lasted and at which post. diasRealizadosDoBeneficio combines the
 * plan with the attendance, using the set of open shifts, and plantoesRealizados narrows its
 * result to the scheduled meal days.
 */
import type { Dia } from '@/data/calendario/dias'
import { ehEntrada } from '@/escalas/batidas/tiposDeBatida'
import { agruparTurnos } from '@/escalas/batidas/turnosDeBatidas'
import type { Ponto } from '@/ponto/tipos'
import type { DiasDoBeneficio } from '../politica/dias'

export interface DiaDaFrequencia {
  data: Dia
  status: string
  trabalhadoMin?: number
}

export function postoDoDiaPelasBatidas(batidas: readonly Ponto[], tetoTurnoMin?: number): Map<Dia, string> {
  const postos = new Map<Dia, string>()
  for (const { dia, marks } of agruparTurnos(batidas, tetoTurnoMin)) {
    const comPosto = marks
      .map(({ tipo, postoId, cobertura }) => ({ tipo, postoId: cobertura?.postoId ?? postoId }))
      .filter(({ postoId }) => postoId)
    // Prefers the entry mark and falls back to the first mark that has a post. For a covering
    // shift, the post covered has already replaced the mark's own.
    const postoId = (comPosto.find(({ tipo }) => ehEntrada(tipo)) ?? comPosto[0])?.postoId
    // The first shift of a day decides its post; a later shift on the same date does not replace
    // it.
    if (postoId && !postos.has(dia)) postos.set(dia, postoId)
  }
  return postos
}

export const turnosAbertosPelasBatidas = (batidas: readonly Ponto[], tetoTurnoMin?: number): Set<Dia> =>
  new Set(agruparTurnos(batidas, tetoTurnoMin).flatMap(({ dia, aberto }) => (aberto ? dia : [])))

export interface DiaRealizado {
  data: Dia
  vt: boolean
  vr: boolean
  minutos: number | null
  /** Uma folga trabalhada. */
  extra: boolean
}

/**
 * Zero, negative, missing and non-finite durations all become null, meaning unknown rather than no
 * time worked.
 */
const duracao = (minutos: number | null | undefined) =>
  Number.isFinite(minutos) && minutos! > 0 ? Math.round(minutos!) : null

export function diasRealizadosDoBeneficio(
  contagem: DiasDoBeneficio,
  frequencia: readonly DiaDaFrequencia[],
  minutosDoPlantao: (dia: Dia) => number | null,
  abertos: ReadonlySet<Dia>,
): DiaRealizado[] {
  const noPonto = new Map(frequencia.map(dia => [dia.data.slice(0, 10), dia]))
  return contagem.dias.flatMap(({ data, escala, vt, vr, va, motivo }): DiaRealizado | [] => {
    const plantao = duracao(minutosDoPlantao(data))
    const trabalhados = duracao(noPonto.get(data)?.trabalhadoMin)
    // Quem esqueceu de bater a saída não perde o vale por isso.
    const minutos = abertos.has(data) && plantao ? Math.max(trabalhados ?? 0, plantao) : trabalhados
    // A scheduled day without any benefit is dropped. VA counts as a meal in vr, and unknown
    // minutes fall back to the planned shift.
    if (escala) return vt || vr || va ? { data, vt, vr: vr || !!va, minutos: minutos ?? plantao, extra: false } : []
    const semVinculo = motivo === 'antes-da-admissao' || motivo === 'depois-do-desligamento'
    // A worked day off earns transport and a meal mark here, but not before admission or after
    // dismissal.
    return noPonto.get(data)?.status === 'extra' && !semVinculo
      ? { data, vt: true, vr: true, minutos, extra: true }
      : []
  })
}

/** A folga trabalhada não dá refeição, nem a hora que passou da escala. */
export const plantoesRealizados = (dias: readonly DiaRealizado[], minutosDoPlantao: (dia: Dia) => number | null) =>
  dias
    .filter(({ vr, extra }) => vr && !extra)
    .map(({ data, minutos }) => {
      const plantao = duracao(minutosDoPlantao(data))
      // Caps the time at the plan: 800 minutes worked on a 720-minute shift count as 720, and
      // unknown minutes also count as 720. With no known plan the result stays null.
      return { data, minutos: plantao && Math.min(minutos ?? plantao, plantao) }
    })
