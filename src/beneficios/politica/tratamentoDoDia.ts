import type { Ferias } from '@/afastamentos/tipos'
import { periodoDasFerias } from '@/cadastro/prazos/periodosDasFerias'
import { dataDaSaida } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import { type CalendarioDoPosto, postoDesativado } from '@/data/calendario/calendarioDoPosto'
import { type Dia, type Mes, type Periodo, ultimoDiaDoMes } from '@/data/calendario/dias'
import { type ComPassado, naData, soOPassado } from '@/data/passado/passado'
import { lembrando } from '@/data/texto/lembrando'
import {
  type Ausencia,
  ausenciasParciaisPorDia,
  ausenciasPorDia,
  datasDoPeriodo,
} from '@/escalas/jornada/ausenciasPorDia'
import { periodoNaData } from '@/escalas/jornada/escalaZerada'
import type { Lotacao, MotivoDeZerar, PeriodoZerado } from '@/escalas/tipos'
import type { ExcecaoDeAusencia, MotivoDeAusencia } from '../tipos'
import { ehDiaRemoto, lerTrabalhoRemoto } from '../trabalhoRemoto'
import {
  type CamadasDoDia,
  type EfeitoNoVale,
  efeitoDe,
  lerExcecaoDeAusencia,
  MOTIVOS_DE_SAUDE,
  motivoDoVale,
  ROTULOS_DAS_AUSENCIAS,
  tratarAusencia,
} from './ausencias'

export type ModoDosDias = 'previsto' | 'realizado'

export interface FichaDosDias extends ComPassado {
  admissao?: Dia | null
  desligamentoEm?: Dia | null
  trabalhoRemoto?: unknown
  excecao?: ExcecaoDeAusencia | null
}

export const fichaParaOsDias = (ficha: Funcionario): FichaDosDias => ({
  admissao: ficha.admissao,
  desligamentoEm: dataDaSaida(ficha),
  trabalhoRemoto: ficha.trabalhoRemoto,
  ...soOPassado(ficha, ['trabalhoRemoto']),
  excecao: lerExcecaoDeAusencia(ficha.descontoDoDiaDaPessoa),
})

export type EfeitosPorDia = Readonly<Record<Dia, EfeitoNoVale>>
export type EfeitosPorPessoa = Readonly<Record<string, EfeitosPorDia>>

/** De quantas o servidor apura os efeitos de cada vez. */
export const PESSOAS_POR_PEDIDO = 1_000

export interface PedidoDosDias extends CamadasDoDia {
  competencia: Mes
  modo: ModoDosDias
  escala: Lotacao | null
  /** Quando a pessoa não tinha lotação: se a escala também não diz nada do dia, ninguém a esperava. */
  semLotacao?: readonly Periodo[]
  /** Os períodos sem escala da pessoa: de quem não tem lotação, só aqui se sabem. */
  zeradas?: readonly PeriodoZerado[]
  ficha: FichaDosDias
  calendario: CalendarioDoPosto
  ferias: readonly Ferias[]
  ocorrencias: readonly Ausencia[]
  /** Para quem não lê os motivos: o que cada ausência faz com os vales, como o servidor apurou. */
  efeitos?: EfeitosPorDia
  /** Só para uma tela de quem lê os motivos. O que se grava ou se exporta nunca diz um de saúde. */
  dizMotivosDeSaude?: boolean
  /** Só no realizado. No dia de que o ponto fala, é ele que diz se houve falta. */
  frequencia?: readonly { data: Dia; status: string }[]
  diasMesPerfil?: number | null
  diasMesVT?: number | null
  /** Depois dele ninguém faltou ainda. */
  hoje?: Dia
  periodo?: Periodo | null
}

const FORA_DA_CONTA = {
  'antes-da-admissao': { rotulo: 'antes da admissão', porque: 'fora do vínculo' },
  'depois-do-desligamento': { rotulo: 'depois do desligamento', porque: 'fora do vínculo' },
  'fora-do-periodo': { rotulo: 'fora do período', porque: 'fora do período do pedido' },
  'folga-da-escala': { rotulo: 'sem escala', porque: 'não são dias de trabalho' },
  feriado: { rotulo: 'de feriado', porque: 'não são dias de trabalho' },
  'posto-fechado': { rotulo: 'com o posto fechado', porque: 'ninguém trabalhou nele' },
}
export type ForaDaConta = keyof typeof FORA_DA_CONTA

/** "ausencia" é a que não diz o motivo. */
export type MotivoDoDia = MotivoDeAusencia | ForaDaConta | 'ausencia'

export const ehForaDaConta = (motivo: MotivoDoDia | null): boolean => !!motivo && motivo in FORA_DA_CONTA

export interface DiaTratado extends EfeitoNoVale {
  motivo: MotivoDoDia | null
  rotulo: string
  porque: string
}

const TRABALHADO: DiaTratado = { vt: true, vr: true, va: true, motivo: null, rotulo: '', porque: '' }
const SEM_DIZER_O_MOTIVO = {
  motivo: 'ausencia',
  rotulo: 'de ausência',
  porque: 'o vale é do dia trabalhado, salvo o que a convenção ou o contrato garantem',
} as const

export const diaForaDaConta = (motivo: ForaDaConta): DiaTratado => {
  const { rotulo, porque } = FORA_DA_CONTA[motivo]
  return { vt: false, vr: false, va: false, motivo, rotulo, porque }
}

export const datasDoMes = lembrando((mes: Mes) => datasDoPeriodo(`${mes}-01`, ultimoDiaDoMes(mes)))

export function foraDoVinculoOuDoPeriodo({ ficha, periodo }: PedidoDosDias, dia: Dia): ForaDaConta | null {
  if (ficha.admissao && dia < ficha.admissao) return 'antes-da-admissao'
  if (ficha.desligamentoEm && dia > ficha.desligamentoEm) return 'depois-do-desligamento'
  return periodo && (dia < periodo.de || dia > periodo.ate) ? 'fora-do-periodo' : null
}

/** De duas no mesmo dia vale a justificada, como no ponto. */
export const ausenciaDoDia = (doDia: readonly Ausencia[] | undefined): Ausencia | undefined =>
  doDia?.find(({ status }) => status !== 'Falta') ?? doDia?.[0]

export const semNulos = <T>(lista: readonly T[] | undefined): T[] => (Array.isArray(lista) ? lista.filter(Boolean) : [])

const AUSENCIAS_DA_ESCALA_ZERADA: Partial<Record<MotivoDeZerar, readonly MotivoDeAusencia[]>> = {
  'inss-doenca': ['afastamento-inss'],
  'inss-acidente': ['acidente', 'afastamento-inss'],
  maternidade: ['maternidade'],
  'licenca-nao-remunerada': ['licenca-nao-remunerada'],
}

/** A ausência que o DP só disse no ponto. */
const AUSENCIAS_DO_PONTO: ReadonlyMap<string | undefined, MotivoDeAusencia> = new Map([
  ['atestado', 'atestado'],
  ['abono', 'licenca'],
])

const VEIO_TRABALHAR: ReadonlySet<string> = new Set(['presente', 'atraso'])

export const veioTrabalhar = ({ modo, frequencia }: PedidoDosDias, dia: Dia): boolean =>
  modo === 'realizado' && semNulos(frequencia).some(({ data, status }) => data === dia && VEIO_TRABALHAR.has(status))

/** Muitas vezes o dia se zera para o posto inteiro, e há quem o tenha trabalhado. */
export function periodoZerado(pedido: PedidoDosDias, dia: Dia): PeriodoZerado | undefined {
  const periodo = periodoNaData(pedido.escala?.escalaZerada, dia) ?? periodoNaData(pedido.zeradas, dia)
  return periodo && veioTrabalhar(pedido, dia) ? undefined : periodo
}

/** Um dia de escala zerada não conta, a não ser que a convenção, o contrato ou a exceção mantenham um vale no motivo. */
export function afastamentoComVale(pedido: PedidoDosDias, dia: Dia): MotivoDeAusencia | undefined {
  const motivo = periodoZerado(pedido, dia)?.motivo
  if (!motivo) return undefined
  const mantemAlgum = (ausencia: MotivoDeAusencia) =>
    Object.values(efeitoDe(tratarAusencia(pedido, ausencia).t)).includes(true)
  return AUSENCIAS_DA_ESCALA_ZERADA[motivo]?.find(mantemAlgum)
}

/**
 * O que dá um dia em que a pessoa deveria trabalhar. Uma falta não se prevê, nem se sabe se quem está num posto que fechou irá para
 * outro: só o realizado os conta.
 */
export function tratadorDosDias(pedido: PedidoDosDias, avisos: string[]): (dia: Dia, modo: ModoDosDias) => DiaTratado {
  const { efeitos, dizMotivosDeSaude, hoje, calendario } = pedido
  const ferias = semNulos(pedido.ferias).flatMap(registro => periodoDasFerias(registro) ?? [])
  const ocorrencias = semNulos(pedido.ocorrencias)
  const ausencias = ausenciasPorDia(ocorrencias)
  const noPonto = new Map(semNulos(pedido.frequencia).map(({ data, status }) => [data, status]))
  const lidos = new Map([[pedido.ficha.trabalhoRemoto, lerTrabalhoRemoto(pedido.ficha.trabalhoRemoto, avisos)]])
  function remotoEm(dia: Dia) {
    const { trabalhoRemoto } = naData(pedido.ficha, dia)
    if (!lidos.has(trabalhoRemoto)) lidos.set(trabalhoRemoto, lerTrabalhoRemoto(trabalhoRemoto, avisos))
    return lidos.get(trabalhoRemoto) ?? null
  }

  function pelo(motivo: MotivoDeAusencia): DiaTratado {
    const { t, tirou } = tratarAusencia(pedido, motivo)
    const calado = MOTIVOS_DE_SAUDE.has(motivo) && !dizMotivosDeSaude
    const nome = calado ? 'ausência' : ROTULOS_DAS_AUSENCIAS[motivo]
    if (tirou.length)
      avisos.push(
        `A exceção desta pessoa desconta ${tirou.join(' e ')} em "${nome}", que a convenção, o contrato ou o padrão davam — confira com o contador (a suspensão, por exemplo, não pode tirar o VR como punição).`,
      )
    return { ...efeitoDe(t), ...(calado ? SEM_DIZER_O_MOTIVO : { motivo, rotulo: `de ${nome}`, porque: t.porque }) }
  }

  function lancada(ausencia: Ausencia, dia: Dia): DiaTratado {
    const efeito = ausencia.motivo ? undefined : efeitos?.[dia]
    if (!efeito) return pelo(motivoDoVale(ausencia))
    return { ...efeito, ...SEM_DIZER_O_MOTIVO, ...(ausencia.status === 'Falta' && { motivo: 'falta' }) }
  }

  return (dia, modo) => {
    if (ferias.some(({ inicio, fim }) => dia >= inicio && dia <= fim)) return pelo('ferias')
    const afastamento = afastamentoComVale(pedido, dia)
    if (afastamento) return pelo(afastamento)
    const ausencia = ausenciaDoDia(ausencias.get(dia))
    if (ausencia && ausencia.status !== 'Falta') return lancada(ausencia, dia)
    const faltou = noPonto.has(dia) ? noPonto.get(dia) === 'falta' : !!ausencia
    const jaFoi = modo === 'realizado' && (!hoje || dia <= hoje)
    if (jaFoi && faltou) return ausencia ? lancada(ausencia, dia) : pelo('falta')
    const soNoPonto = jaFoi && AUSENCIAS_DO_PONTO.get(noPonto.get(dia))
    if (soNoPonto) {
      const [deHoras] = ausenciasParciaisPorDia(ocorrencias).get(dia) ?? []
      return deHoras ? lancada(deHoras, dia) : pelo(soNoPonto)
    }
    if (jaFoi && noPonto.get(dia) === 'folga') return diaForaDaConta('folga-da-escala')
    if (jaFoi && noPonto.get(dia) === 'neutro' && postoDesativado(calendario, dia))
      return diaForaDaConta('posto-fechado')
    return ehDiaRemoto(remotoEm(dia), dia) ? pelo('remoto') : TRABALHADO
  }
}
