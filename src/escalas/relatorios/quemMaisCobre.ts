/*
 * Ranks the people who covered outside their schedule and flags those with double shifts or weeks
 * above the limit. Rows are grouped by person, and each group is summed up into one entry. For
 * those who are not freelancers, the person's full agenda is also consulted, because a week's load
 * cannot be told from the coverage rows alone.
 */
import { dataDaSaida } from '@/cadastro/situacaoDaPessoa'
import { type Dia, segundaFeira } from '@/data/calendario/dias'
import { compararTexto } from '@/data/texto/basico'
import { porPessoa } from '../batidas/registrosDoPonto'
import { semanaComOsAtos } from '../conferir/semana'
import type { Turno } from '../tipos'
import { foraDaEscala, somarCustos, somarMinutos } from './coberturaPorPosto'
import {
  type AgendaDeQuemCobre,
  type CoberturaFeita,
  ehCobertura,
  type RegistrosDasCoberturas,
} from './coberturasDoPeriodo'

export interface SemanaAcima {
  de: Dia
  ate: Dia
  semMin: number
  comMin: number
  limiteHoras: number
}

export interface QuemCobriu {
  funcionarioId: string
  nome: string
  freelancer: boolean
  vezes: number
  minutos: number
  vezesDobra: number
  minDobra: number
  postos: number
  funcao: string
  desligado: boolean
  desligadoEm: Dia | null
  custoCentavos: number | null
  menorDescansoMin: number | null
  semanasAcima: SemanaAcima[]
  alerta: boolean
}

function semanasAcimaDoLimite(
  linhas: readonly CoberturaFeita[],
  agenda: AgendaDeQuemCobre,
  hojeISO: Dia,
): SemanaAcima[] {
  // Rows without a time are ignored, so they cannot by themselves bring a week into the check.
  // Several coverages in one week share a Monday and are tested once.
  const segundas = new Set(linhas.filter(({ semHorario }) => !semHorario).map(({ data }) => segundaFeira(data)))
  return [...segundas].sort().flatMap(segunda => {
    // A coverage that carries a remanejoId is not treated as an added act. It stays among the
    // ordinary shifts of the agenda.
    const daSemana = (turno: Turno) => ehCobertura(turno) && !turno.remanejoId && segundaFeira(turno.data) === segunda
    // The week's coverages go in as atos and are taken out of turnos, otherwise they would be
    // counted on both sides. This split is what gives the minutes without and with them.
    const semana = semanaComOsAtos({
      ...agenda,
      hojeISO,
      atos: agenda.turnos.filter(daSemana).map(({ data, horario, postoId }) => ({ dataISO: data, horario, postoId })),
      turnos: agenda.turnos.filter(turno => !daSemana(turno)),
    })
    // A missing result, or one whose pela is something other than 'semana', adds no entry.
    if (semana?.pela !== 'semana') return []
    const { de, ate, semAtoMin, comAtoMin, limiteHoras } = semana
    return { de, ate, semMin: semAtoMin, comMin: comAtoMin, limiteHoras }
  })
}

/**
 * The order is most minutes first, then most times, then name, so equal totals still come out in a
 * steady order.
 */
export function quemMaisCobre(linhas: readonly CoberturaFeita[], registros: RegistrosDasCoberturas): QuemCobriu[] {
  return [...porPessoa(linhas.filter(foraDaEscala))]
    .map(([funcionarioId, dela]): QuemCobriu => {
      const { nome, desligado } = dela[0]!
      const freelancer = dela.some(({ categoria }) => categoria === 'freelancer')
      const dobras = dela.filter(({ dobra }) => dobra)
      // Freelancers skip the weekly check, so only double shifts can raise their alerta.
      const semanasAcima = freelancer
        ? []
        : semanasAcimaDoLimite(dela, registros.agendaDe(funcionarioId), registros.hojeISO)
      // menorDescansoMin is null without double shifts, and an unknown rest counts as 0: rests of
      // 480 and null give 0.
      return {
        funcionarioId,
        nome,
        freelancer,
        desligado,
        semanasAcima,
        vezes: dela.length,
        minutos: somarMinutos(dela),
        vezesDobra: dobras.length,
        minDobra: somarMinutos(dobras),
        postos: new Set(dela.map(({ postoId }) => postoId)).size,
        funcao: dela.find(({ funcao }) => funcao)?.funcao ?? '',
        desligadoEm: desligado ? dataDaSaida(registros.pessoas.get(funcionarioId) ?? {}) : null,
        custoCentavos: somarCustos(dela),
        menorDescansoMin: dobras.length ? Math.min(...dobras.map(({ descansoMin }) => descansoMin ?? 0)) : null,
        alerta: semanasAcima.length + dobras.length > 0,
      }
    })
    .sort((a, b) => b.minutos - a.minutos || b.vezes - a.vezes || compararTexto(a.nome, b.nome))
}
