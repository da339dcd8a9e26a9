import type { Dia } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { ROTULOS_DAS_SITUACOES } from '@/data/calendario/situacaoDoDia'
import { diaEMes, duracaoEmHoras } from '@/data/calendario/textos'
import type { HorarioDoContrato } from '@/escalas/jornada/horarioDoPosto'
import type { ApuracaoDoMes, DiaApurado } from './apurarMes'

export const presencasDoMes = ({ presentes, externos }: Partial<ApuracaoDoMes>): number =>
  (presentes || 0) + (externos || 0)

export const textoDosExternos = ({ externos }: Partial<ApuracaoDoMes>): string =>
  externos ? `${externos} pelo sistema anterior` : ''

/** Como se diz à própria pessoa, e no papel que ela assina: quem casou ou foi a um enterro não trouxe atestado nenhum. */
export const ROTULOS_PARA_A_PESSOA: typeof ROTULOS_DAS_SITUACOES = {
  ...ROTULOS_DAS_SITUACOES,
  atestado: 'Falta justificada',
}

export const rotuloDoDia = ({ status, ferias }: DiaApurado, rotulos = ROTULOS_DAS_SITUACOES): string =>
  ferias ? 'Férias' : rotulos[status]

/** As férias se contam entre as faltas justificadas, e quem lê o número precisa saber disso. */
export function textoDasFerias({ dias }: Pick<ApuracaoDoMes, 'dias'>): string {
  const quantos = dias.filter(({ ferias }) => ferias).length
  return quantos ? `${quantos} de férias` : ''
}

/** A batida que não caiu no dia da escala que ela cumpre: a madrugada seguinte, ou a véspera de quem entra à meia-noite. */
export function emOutroDia(instante: number, dia: Dia): '' | '(+1)' | '(−1)' {
  const caiu = diaNoFuso(instante)
  return caiu === dia ? '' : caiu > dia ? '(+1)' : '(−1)'
}

export const saldoEmHoras = (minutos: number): string => `${minutos >= 0 ? '+' : ''}${duracaoEmHoras(minutos)}`

const O_QUE_FAZER = new Map([
  [
    'dp',
    'O sistema não inventa o horário que falta: se a pessoa trabalhou, lance a batida pela ficha (Pessoas → Frequência); se o relógio ficou sem internet, as batidas sobem sozinhas quando ele reconectar.',
  ],
  [
    'quem-corrige',
    'O sistema não inventa o horário que falta: se a pessoa trabalhou, aperte o dia e lance a batida; se o relógio ficou sem internet, as batidas sobem sozinhas quando ele reconectar.',
  ],
  ['colaborador', 'Se você trabalhou nesse dia, avise o RH para lançar a batida que falta.'],
])

type DebitoDoMes = Pick<ApuracaoDoMes, 'diasComBatidaFaltando' | 'debitoDeBatidaFaltandoMin'>

/** Com os dias à parte, para quem os mostra como botões; sem nenhum, não há o que explicar. */
export function partesDaExplicacao(apuracao: DebitoDoMes, publico: string) {
  const { diasComBatidaFaltando: dias, debitoDeBatidaFaltandoMin: debito } = apuracao
  const [estao, contam, deles] =
    dias.length === 1
      ? ['Um dia está', 'Esse dia conta', 'dele']
      : [`${dias.length} dias estão`, 'Esses dias contam', 'deles']
  const doDebito = debito > 0 ? `, e ${duracaoEmHoras(debito)} do débito do mês vêm ${deles}` : ''
  const fecho = O_QUE_FAZER.get(publico) ?? 'O horário que falta não é presumido.'
  return {
    antes: `${estao} com batida faltando: `,
    dias: dias.map(({ data, falta }) => ({
      data,
      texto: `${diaEMes(data)} (sem ${falta === 'saida' ? 'a saída' : 'a entrada'})`,
    })),
    depois: `. ${contam} 0h${doDebito}. ${fecho}`,
  }
}

export function explicacaoDoDebito(apuracao: DebitoDoMes, publico = 'dp'): string {
  const { antes, dias, depois } = partesDaExplicacao(apuracao, publico)
  return dias.length ? antes + dias.map(({ texto }) => texto).join(', ') + depois : ''
}

export const PRESENCA_DO_DP_SEM_HORARIO = 'Presença lançada pelo DP (sem horário)'

export function rotuloDaPresencaDoDp(horario?: HorarioDoContrato): string {
  if (!horario) return 'sem horário na escala — presença lançada pelo DP'
  const origem = /contrato|posto/i.test(horario.rotulo) ? horario.rotulo : 'horário da escala'
  return `${horario.horaEntrada}–${horario.horaSaida} (${origem} — presença lançada pelo DP)`
}
