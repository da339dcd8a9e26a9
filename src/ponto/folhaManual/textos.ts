/*
 * Words a person's schedule, hours, break and shift as short texts, giving empty text when nothing
 * usable is recorded, except that a missing schedule is named as such.
 */
import { DIAS_DA_SEMANA_CURTOS } from '@/data/calendario/textos'
import { cargaDaEscala, folgasDeclaradas, horarioValido, intervaloPresumido } from '@/escalas/jornada/escala'
import type { Lotacao } from '@/escalas/tipos'

type DaLotacao = Partial<Lotacao> | null | undefined

export function textoDaEscala(lotacao: DaLotacao): string {
  const tipo = lotacao?.tipoJornada?.trim() || 'sem escala cadastrada'
  // Set drops repeated days, and names are looked up after sorting, so the order follows the day
  // number and not the alphabet.
  const folgas = [...new Set(folgasDeclaradas(lotacao?.diasFolga))].sort().map(dia => DIAS_DA_SEMANA_CURTOS[dia])
  return folgas.length ? `${tipo} · folga ${folgas.join(', ').toLowerCase()}` : tipo
}

export function textoDoHorario(lotacao: DaLotacao): string {
  const { horaEntrada, horaSaida } = lotacao ?? {}
  if (!horarioValido(horaEntrada)) return ''
  return horarioValido(horaSaida) ? `${horaEntrada} às ${horaSaida}` : `entrada ${horaEntrada}`
}

export function textoDoIntervalo(lotacao: DaLotacao): string {
  if (!lotacao) return ''
  const { almocoFixo, almocoSaida, almocoVolta } = lotacao
  // Fixed clock times win over a length in minutes. A declared length of 0 prints 'Sem intervalo',
  // while a presumed one of 0 prints nothing.
  if (almocoFixo && horarioValido(almocoSaida) && horarioValido(almocoVolta)) return `${almocoSaida} às ${almocoVolta}`
  const carga = cargaDaEscala(lotacao)
  if (carga.intervaloOrigem === 'declarado') return carga.intervaloMin ? `${carga.intervaloMin} min` : 'Sem intervalo'
  return intervaloPresumido(carga) && carga.intervaloMin ? `${carga.intervaloMin} min (mínimo legal)` : ''
}

const HORAS_DO_TURNO = /^\s*(\d{1,2}:\d{2})(?:\s*(?:[–—-]|às|as|a)\s*(\d{1,2}:\d{2}))?/i

export function textoDoTurno(horario = ''): string {
  // '7:00 às 16:00 extra' gives 07:00 and 16:00: one-digit hours are padded and trailing text is
  // ignored. With no match both stay undefined.
  const [inicio, fim] = (HORAS_DO_TURNO.exec(horario) ?? []).slice(1).map(hora => hora?.padStart(5, '0'))
  if (!horarioValido(inicio)) return ''
  return horarioValido(fim) ? `${inicio} às ${fim}` : `a partir de ${inicio}`
}
