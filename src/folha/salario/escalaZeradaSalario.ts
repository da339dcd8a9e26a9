import { type Dia, ehDiaIso, type Mes, type Periodo, somarDias, ultimoDiaDoMes } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { pluralizar } from '@/data/texto/basico'
import {
  afastamentoPeloInss,
  escalaZeradaNoPeriodo,
  periodoNaData,
  rotuloDoPeriodo,
} from '@/escalas/jornada/escalaZerada'
import type { PeriodoZerado } from '@/escalas/tipos'
import { licencaNasFerias } from '../ferias/licencaNasFerias'
import { AVOS_DO_MES } from './avosDoMes'
import { DIAS_PAGOS_PELA_EMPRESA_NO_AFASTAMENTO as DIAS_DA_EMPRESA } from './diasDaEmpresa'
import { diasContadosAte, type FatoDeAfastamento } from './fatosDeAfastamento'

export interface EfeitoNoSalario {
  /** Tudo o que sai do salário, com os do INSS. */
  avosNaoPagos: number
  /** Quais são, de 1 a 30. */
  semSalario: number[]
  /** Os que o INSS paga, e em que o depósito do FGTS continua: Lei 8.036, art. 15, § 5º. */
  avosDoAcidente: number
  avosPagosPelaEmpresa: number
  /** A empresa os paga e os compensa na guia. */
  avosDeMaternidade: number
  /** Os da licença que passam dos que a guia devolve. */
  avosDeProrrogacao: number
  /** São pagos enquanto ninguém responde se é a mesma doença. */
  avosADecidir: number
  /** O mês começou com dias que o INSS paga, e não acabou com eles. */
  voltouDoInss: boolean
  diasComPonto: Dia[]
  pendencia: string | null
  avisos: string[]
}

export interface MesComEscalaZerada {
  competencia: Mes
  periodos: readonly PeriodoZerado[]
  fatos: readonly FatoDeAfastamento[]
  diasComPonto?: readonly Dia[]
  /** Os dias fora do vínculo e os de férias já saem do salário por outro caminho. */
  admissao?: Dia | null
  desligamento?: Dia | null
  ferias?: readonly Periodo[]
}

/** Do que a empresa paga sem dúvida ao que ela não paga. */
const QUEM_PAGA = [
  'normal',
  'prorrogacao',
  'maternidade',
  'semDecisao',
  'empresa',
  'aDecidir',
  'inss',
  'ninguem',
] as const
type QuemPaga = (typeof QUEM_PAGA)[number]

function quemPagaADoenca(dia: Dia, periodo: PeriodoZerado, fato: FatoDeAfastamento | undefined): QuemPaga {
  const contados = diasContadosAte(fato ?? { inicio: periodo.inicio, consumidoAntes: 0 }, dia)
  if (contados > DIAS_DA_EMPRESA) return 'inss'
  return contados + (fato?.semResposta?.consumiria ?? 0) > DIAS_DA_EMPRESA ? 'aDecidir' : 'empresa'
}

function quemPaga(dia: Dia, periodo: PeriodoZerado, fato: FatoDeAfastamento | undefined): QuemPaga {
  const { motivo, salario } = periodo
  if (afastamentoPeloInss(motivo)) return quemPagaADoenca(dia, periodo, fato)
  if (motivo === 'licenca-nao-remunerada' || salario === 'nao-pago') return 'ninguem'
  if (motivo === 'maternidade') return 'maternidade'
  return salario === 'pago' ? 'normal' : 'semDecisao'
}

/** Lei 8.213, art. 71. A prorrogação da Empresa Cidadã também sai na folha, mas não se compensa na guia. */
export const DIAS_DO_SALARIO_MATERNIDADE = 120

const passouDoSalarioMaternidade = (dia: Dia, periodos: readonly PeriodoZerado[]) =>
  periodoNaData(periodos, somarDias(dia, -DIAS_DO_SALARIO_MATERNIDADE))?.motivo === 'maternidade'

interface DiaZerado {
  dia: Dia
  periodo: PeriodoZerado
  fato?: FatoDeAfastamento
  paga: QuemPaga
}

/** De quem é este dia de ausência, e quem o paga; nulo se a escala vale. */
export function diaZerado(dia: Dia, mes: MesComEscalaZerada): DiaZerado | null {
  const { periodos, fatos, admissao, desligamento, ferias } = mes
  const periodo = periodoNaData(periodos, dia)
  const foraDoVinculo = (ehDiaIso(admissao) && dia < admissao) || (ehDiaIso(desligamento) && dia > desligamento)
  if (!periodo || foraDoVinculo || ferias?.some(({ de, ate }) => de <= dia && dia <= ate)) return null
  const fato = fatos.find(({ chave }) => chave === periodo.id)
  const paga = quemPaga(dia, periodo, fato)
  const prorrogada = paga === 'maternidade' && passouDoSalarioMaternidade(dia, periodos)
  return { dia, periodo, fato, paga: prorrogada ? 'prorrogacao' : paga }
}

/** Em fevereiro, os avos que sobram seguem o último dia; dos dias 30 e 31, que são um avo só, vale o mais bem pago. */
function quemPagaCadaAvo(dias: readonly (DiaZerado | null)[], { desligamento, competencia }: MesComEscalaZerada) {
  // Quem sai no último dia de fevereiro fez o mês inteiro.
  const saiuNoDia =
    desligamento?.startsWith(competencia) && desligamento !== ultimoDiaDoMes(competencia)
      ? Number(desligamento.slice(8))
      : null
  const porDia = dias.slice(0, saiuNoDia ?? undefined).map(dia => dia?.paga ?? 'normal')
  return Array.from({ length: Math.min(AVOS_DO_MES, saiuNoDia ?? AVOS_DO_MES) }, (_, i): QuemPaga => {
    const doAvo = porDia.slice(Math.min(i, porDia.length - 1), i === AVOS_DO_MES - 1 ? undefined : i + 1)
    return QUEM_PAGA.find(quem => doAvo.includes(quem)) ?? 'normal'
  })
}

function pendenciaDe({ paga, periodo, fato }: DiaZerado): string[] {
  if (paga === 'semDecisao')
    return [`${rotuloDoPeriodo(periodo)}: falta dizer se os dias são pagos. Até lá, entram no salário.`]
  if (paga !== 'aDecidir' || !fato?.semResposta) return []
  const { inicio, fim } = fato.semResposta
  return [
    `O afastamento de ${diaBr(fato.inicio)} é pela mesma doença do de ${diaBr(inicio)} a ${diaBr(fim)}? Se for, o INSS assume mais cedo. Até a resposta, os dias entram no salário.`,
  ]
}

function avisosDe(zerados: readonly DiaZerado[], diasComPonto: readonly Dia[]): string[] {
  const primeiro = (quem: QuemPaga) => zerados.find(({ paga }) => paga === quem)
  const doInss = primeiro('inss')
  const naoPago = primeiro('ninguem')
  const prorrogado = primeiro('prorrogacao')
  return [
    doInss && `Os ${DIAS_DA_EMPRESA} dias da empresa acabaram: de ${diaBr(doInss.dia)} em diante quem paga é o INSS.`,
    naoPago && `${rotuloDoPeriodo(naoPago.periodo)}: os dias não são pagos.`,
    primeiro('maternidade') &&
      'Licença-maternidade: a empresa paga os dias na folha e compensa o valor na guia do INSS.',
    prorrogado &&
      `A licença-maternidade passou de ${DIAS_DO_SALARIO_MATERNIDADE} dias: de ${diaBr(prorrogado.dia)} em diante os dias vão como salário, sem compensação na guia — confira com o contador.`,
    diasComPonto.length > 0 &&
      `Há ponto batido com a escala zerada (${diasComPonto.map(diaBr).join(', ')}): se a pessoa voltou ao trabalho, encerre o período.`,
  ].filter(aviso => typeof aviso === 'string')
}

/** As férias já pagas não mudam de dias: o que faltava delas só não vira falta se a escala também se zerar na volta. */
function avisosDasFeriasInterrompidas({ competencia, periodos, ferias = [] }: MesComEscalaZerada): string[] {
  return ferias.flatMap(umas => {
    const licenca = licencaNasFerias(umas, periodos)
    if (!licenca?.inicio.startsWith(competencia)) return []
    const { fim, faltavam } = licenca
    const quando = fim ? `de ${diaBr(somarDias(fim, 1))} a ${diaBr(somarDias(fim, faltavam))}` : 'por eles, na volta'
    return `A licença-maternidade começou nas férias de ${diaBr(umas.de)} a ${diaBr(umas.ate)}: ${pluralizar(faltavam, 'dia delas fica', 'dias delas ficam')} para depois da licença. Zere a escala também ${quando}, com o motivo "Outro" e o salário pago.`
  })
}

export function efeitoDaEscalaZeradaNoSalario(mes: MesComEscalaZerada): EfeitoNoSalario {
  const { competencia, periodos } = mes
  const ultimo = ultimoDiaDoMes(competencia)
  const temPeriodo = escalaZeradaNoPeriodo(periodos, `${competencia}-01`, ultimo)
  const dias = Array.from({ length: temPeriodo ? Number(ultimo.slice(8)) : 0 }, (_, i) =>
    diaZerado(`${competencia}-${String(i + 1).padStart(2, '0')}`, mes),
  )
  const zerados = dias.filter(dia => dia !== null)
  const avos = zerados.length ? quemPagaCadaAvo(dias, mes) : []
  const semSalario = avos.flatMap((paga, i) => (paga === 'inss' || paga === 'ninguem' ? i + 1 : []))
  const contar = (quem: QuemPaga) => avos.filter(paga => paga === quem).length
  const doAcidente = (avo: number) => dias[Math.min(avo, dias.length - 1)]?.periodo.motivo === 'inss-acidente'
  const diasComPonto = zerados.map(({ dia }) => dia).filter(dia => mes.diasComPonto?.includes(dia))
  return {
    avosNaoPagos: semSalario.length,
    semSalario,
    avosDoAcidente: avos.filter((paga, i) => paga === 'inss' && doAcidente(i)).length,
    avosPagosPelaEmpresa: contar('empresa'),
    avosDeMaternidade: contar('maternidade'),
    avosDeProrrogacao: contar('prorrogacao'),
    avosADecidir: contar('aDecidir'),
    voltouDoInss: avos[0] === 'inss' && avos.at(-1) !== 'inss',
    diasComPonto,
    pendencia: [...new Set(zerados.flatMap(pendenciaDe))].join(' ') || null,
    avisos: [...avisosDe(zerados, diasComPonto), ...avisosDasFeriasInterrompidas(mes)],
  }
}
