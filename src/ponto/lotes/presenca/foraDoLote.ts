/*
 * Decides from the registered data who can't enter a batch, and words the reason. The general
 * rules for the manual sheet come first, then a status of leave or vacation without dates, and
 * finally whether the lotação has a schedule that can be computed. The first reason found is the
 * one returned, and null lets the person through.
 */
import type { Ferias } from '@/afastamentos/tipos'
import { normalizarSituacao, SITUACAO_AFASTADO, SITUACAO_FERIAS } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import type { Periodo } from '@/data/calendario/dias'
import { type Ausencia, ausenciasPorDia } from '@/escalas/jornada/ausenciasPorDia'
import { escalaSemRegra } from '@/escalas/jornada/escala'
import { escalaZeradaNoPeriodo } from '@/escalas/jornada/escalaZerada'
import { jornadaParaFrequencia } from '@/escalas/jornada/jornadaParaFrequencia'
import { seNaoTemPosto } from '@/escalas/jornada/semPosto'
import type { Lotacao } from '@/escalas/tipos'
import { MOTIVOS_FORA_DA_FOLHA, motivoForaDaFolha } from '../../folhaManual/quemTemFolha'
import { periodosDeFeriasDe } from '../../frequencia/frequenciaDaPessoa'

/**
 * The keys also form the MotivoForaDoLote type, so a new reason needs its text here before it can
 * be returned. Keys written after the spread win over equal ones inside it.
 */
const TEXTOS = {
  ...MOTIVOS_FORA_DA_FOLHA,
  freelancer: 'freelancer não tem ponto (diária não é jornada de empregado)',
  'sem-lotacao': 'sem lotação ativa',
  'sem-jornada': 'a lotação não tem tipo de jornada',
  'jornada-nao-apuravel': 'a jornada da lotação não é uma que o sistema calcula (falta data-base ou dias de folga)',
  'folha-fechada': 'a folha de um mês do período está fechada — reabra a competência ou escolha um período depois dela',
  'afastado-sem-periodo':
    'a ficha diz "Afastado" e não há afastamento lançado neste período — lance o afastamento com as datas (ficha → Ausências, ou zere a escala em Escalas & Turnos) ou corrija a ficha; sem as datas, o sistema daria como trabalhados os dias do benefício',
  'escala-zerada-no-periodo':
    'a escala está zerada no período inteiro (afastamento, licença ou rescisão em andamento) — não há dia de trabalho para marcar',
  'ferias-sem-periodo':
    'a ficha diz "Férias" e não há férias registradas neste período — registre as férias com as datas (ficha → Férias) ou corrija a ficha; sem as datas, o sistema daria como trabalhados os dias de férias',
}
export type MotivoForaDoLote = keyof typeof TEXTOS

export const textoDeForaDoLote = (motivo: MotivoForaDoLote): string =>
  motivo === 'sem-lotacao' ? `${seNaoTemPosto(TEXTOS[motivo])} — o sistema não sabe a escala` : TEXTOS[motivo]

interface DaPessoa {
  ativas: readonly Lotacao[]
  ocorrencias: readonly Ausencia[]
  ferias: readonly Ferias[]
}

/** A ficha diz que a pessoa está fora, mas nada diz em que dias: o lote os pagaria como trabalhados. */
function motivoDoAfastamentoSemPeriodo(
  pessoa: Pick<Funcionario, 'status'>,
  { ativas, ocorrencias, ferias }: DaPessoa,
  { de, ate }: Periodo,
): 'ferias-sem-periodo' | 'afastado-sem-periodo' | null {
  const situacao = normalizarSituacao(pessoa.status)
  // Gathers the zeroed stretches of all active lotações; one without any adds nothing.
  const zerados = ativas.flatMap(({ escalaZerada }) => escalaZerada ?? [])
  // 'Férias' needs dates in every case, while 'Afastado' is also settled by a schedule zeroed in
  // the period.
  const semDatas =
    situacao === SITUACAO_FERIAS || (situacao === SITUACAO_AFASTADO && !escalaZeradaNoPeriodo(zerados, de, ate))
  // Both ends count, and one shared day is enough: vacation from 25 October to 5 November touches
  // a period from 1 to 30 November. It clears either status.
  if (!semDatas || periodosDeFeriasDe(ferias).some(({ inicio, fim }) => inicio <= ate && fim >= de)) return null
  // One day of 'Atestado' inside the period is enough to explain the status; the remaining days
  // aren't checked.
  for (const [dia, doDia] of ausenciasPorDia(ocorrencias))
    if (dia >= de && dia <= ate && doDia.some(({ status }) => status === 'Atestado')) return null
  return situacao === SITUACAO_FERIAS ? 'ferias-sem-periodo' : 'afastado-sem-periodo'
}

/** O que se decide pelo cadastro, sem apurar dia nenhum. */
export function motivoForaDoLote(pessoa: Funcionario, dela: DaPessoa, periodo: Periodo): MotivoForaDoLote | null {
  const { ativas } = dela
  const motivo =
    motivoForaDaFolha(pessoa, ativas, periodo.de, periodo.ate) ?? motivoDoAfastamentoSemPeriodo(pessoa, dela, periodo)
  // The first active lotação alone decides the checks below, so the order of the list matters.
  const [lotacao] = ativas
  // An earlier reason wins over the missing lotação, so the more specific text is the one shown.
  if (motivo || !lotacao) return motivo ?? 'sem-lotacao'
  // A type made of spaces counts as missing.
  if (!lotacao.tipoJornada?.trim()) return 'sem-jornada'
  // Comes last because it needs a lotação with a type to build the schedule from.
  return escalaSemRegra(jornadaParaFrequencia(lotacao, pessoa)) ? 'jornada-nao-apuravel' : null
}
