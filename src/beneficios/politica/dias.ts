import { ehFreelancer } from '@/cadastro/vinculo'
import { fechaNoFeriado } from '@/data/calendario/calendarioDoPosto'
import { type Dia, ehMes, type Mes } from '@/data/calendario/dias'
import { calendarioDoMes } from '@/data/calendario/feriados'
import { pluralizar } from '@/data/texto/basico'
import { escalaSemRegra, folgaNoFeriado } from '@/escalas/jornada/escala'
import { folgaNaData, jornadaNaData } from '@/escalas/jornada/jornadaPorData'
import { diaEmQueFoiEncerrada } from '@/escalas/jornada/lotacao'
import type { Lotacao } from '@/escalas/tipos'
import type { Vale } from './ausencias'
import {
  afastamentoComVale,
  type DiaTratado,
  datasDoMes,
  diaForaDaConta,
  ehForaDaConta,
  type ForaDaConta,
  foraDoVinculoOuDoPeriodo,
  type ModoDosDias,
  type MotivoDoDia,
  type PedidoDosDias,
  periodoZerado,
  semNulos,
  tratadorDosDias,
  veioTrabalhar,
} from './tratamentoDoDia'

export interface DiaDoBeneficio {
  data: Dia
  escala: boolean
  vt: boolean
  vr: boolean
  /** Só quando não segue o VR. */
  va?: boolean
  motivo: MotivoDoDia | null
}

export interface DescontoDeDias {
  motivo: MotivoDoDia
  dias: number
  tiraVT: number
  tiraVR: number
  tiraVA: number
  /** Completa "3 dia(s) …". */
  rotulo: string
  porque: string
}

/** Os dias do mês que dão transporte, refeição e alimentação. */
export interface DiasDoBeneficio {
  competencia: Mes
  modo: ModoDosDias
  /** Contados na escala, estimados pelos dias cadastrados, ou nem uma coisa nem outra. */
  origem: 'escala' | 'perfil' | 'nenhuma'
  /** Todos os do calendário; vazia quando estimados. */
  dias: DiaDoBeneficio[]
  diasDeEscalaNoMes: number
  /** Os que caem no vínculo e no período pedido. */
  diasDeEscala: number
  vtPrevisto: number
  vrPrevisto: number
  vt: number
  vr: number
  /** Os três do VA só vêm quando ele não segue o VR. */
  vaPrevisto?: number
  va?: number
  explicacaoVA?: string
  vtPelaFicha: boolean
  descontos: DescontoDeDias[]
  /** As folgas trabalhadas. */
  extrasNaoContados: number
  avisos: string[]
  explicacaoVT: string
  explicacaoVR: string
}

const TIRA = { vt: 'tiraVT', vr: 'tiraVR', va: 'tiraVA' } as const

export const diasDoVale = (dias: DiasDoBeneficio, vale: Vale): number => dias[vale] ?? dias.vr

export const diasQueTiram = ({ descontos }: DiasDoBeneficio, vale: Vale): number =>
  descontos.reduce((soma, desconto) => soma + desconto[TIRA[vale]], 0)

const diasPorMes = (dias: unknown): number | null =>
  typeof dias === 'number' && Number.isInteger(dias) && dias >= 1 && dias <= 31 ? dias : null

const quantosDao = (dias: readonly DiaTratado[], vale: Vale): number =>
  dias.reduce((soma, dia) => soma + Number(dia[vale]), 0)

function descontosDosDias(dias: readonly DiaTratado[]): DescontoDeDias[] {
  const porMotivo = new Map<MotivoDoDia, DescontoDeDias>()
  for (const { motivo, vt, vr, va, rotulo, porque } of dias) {
    if (!motivo || (vt && vr && va)) continue
    const desconto = porMotivo.get(motivo) ?? { motivo, rotulo, porque, dias: 0, tiraVT: 0, tiraVR: 0, tiraVA: 0 }
    desconto.dias++
    if (!vt) desconto.tiraVT++
    if (!vr) desconto.tiraVR++
    if (!va) desconto.tiraVA++
    porMotivo.set(motivo, desconto)
  }
  return [...porMotivo.values()]
}

/** Cada data como se previa e como fica no modo pedido. */
function tratarNosDoisModos(pedido: PedidoDosDias, datas: readonly Dia[], fora: (dia: Dia) => ForaDaConta | null) {
  const avisos: string[] = []
  const tratar = tratadorDosDias(pedido, avisos)
  const noModo = (modo: ModoDosDias) =>
    datas.map(dia => {
      const motivo = fora(dia)
      return motivo ? diaForaDaConta(motivo) : tratar(dia, modo)
    })
  const previstos = noModo('previsto')
  const doModo = pedido.modo === 'realizado' ? noModo('realizado') : previstos
  return { previstos, doModo, descontos: descontosDosDias(doModo), avisos: [...new Set(avisos)] }
}

/** `contar` leva dos dias que dão um vale ao número que se compra; `explicar`, à frase. */
function totais(
  { previstos, doModo }: Record<'previstos' | 'doModo', readonly DiaTratado[]>,
  contar: (vale: Vale, disponiveis: number) => number,
  explicar: (vale: Vale, disponiveis: number) => string,
) {
  const de = (vale: Vale) => {
    const disponiveis = quantosDao(doModo, vale)
    return [contar(vale, quantosDao(previstos, vale)), contar(vale, disponiveis), explicar(vale, disponiveis)] as const
  }
  const [vtPrevisto, vt, explicacaoVT] = de('vt')
  const [vrPrevisto, vr, explicacaoVR] = de('vr')
  const [vaPrevisto, va, explicacaoVA] = de('va')
  const vaAParte = (vaPrevisto !== vrPrevisto || va !== vr) && { vaPrevisto, va, explicacaoVA }
  return { vtPrevisto, vt, explicacaoVT, vrPrevisto, vr, explicacaoVR, ...vaAParte }
}

function diasSemContagem({ competencia, modo }: PedidoDosDias, porque: string): DiasDoBeneficio {
  return {
    competencia,
    modo,
    origem: 'nenhuma',
    dias: [],
    diasDeEscalaNoMes: 0,
    diasDeEscala: 0,
    extrasNaoContados: 0,
    vtPrevisto: 0,
    vrPrevisto: 0,
    vt: 0,
    vr: 0,
    vtPelaFicha: false,
    descontos: [],
    avisos: [porque],
    explicacaoVT: porque,
    explicacaoVR: porque,
  }
}

const zeradoSemVale = (pedido: PedidoDosDias, dia: Dia): boolean =>
  !!periodoZerado(pedido, dia) && !afastamentoComVale(pedido, dia)

/**
 * Deixou um posto e só depois teve outro, ou ainda não o tem: a escala não diz nada do dia. Quem tem dias por mês cadastrados talvez tenha
 * ido para o escritório, e continua a recebê-los.
 */
function semPosto(pedido: PedidoDosDias, escala: Lotacao, dia: Dia): boolean {
  const { ficha, semLotacao = [], diasMesPerfil, diasMesVT } = pedido
  const { tipoJornada } = jornadaNaData(escala, dia)
  const semDiasPorMes = !diasPorMes(diasMesPerfil) && !diasPorMes(diasMesVT)
  // As diárias de antes de se contratar a pessoa não dizem em que dias ela trabalha como empregada.
  if (tipoJornada) return semDiasPorMes && ehFreelancer({ tipoJornada }) && dia < (ficha.admissao ?? '')
  const saiu = semDiasPorMes && diaEmQueFoiEncerrada(escala)
  return (!!saiu && saiu <= dia) || semLotacao.some(({ de, ate }) => de <= dia && dia <= ate)
}

function contarNaEscala(pedido: PedidoDosDias, escala: Lotacao): DiasDoBeneficio {
  const { competencia, modo, calendario } = pedido
  const { feriados } = calendarioDoMes(competencia, calendario)
  const datas = datasDoMes(competencia)
  // Num mês inteiro, os dias sem posto teriam a jornada dos outros.
  const dosOutros = datas.map(dia => jornadaNaData(escala, dia)).findLast(({ tipoJornada }) => tipoJornada)
  const descansoDaJornada = (dia: Dia): ForaDaConta | null => {
    const seria = semPosto(pedido, escala, dia) ? { ...dosOutros, jornadasAnteriores: undefined } : escala
    if (folgaNaData(seria, dia, false)) return 'folga-da-escala'
    const folga = folgaNoFeriado(jornadaNaData(seria, dia).tipoJornada, fechaNoFeriado(calendario, dia))
    return folga && feriados.has(dia) ? 'feriado' : null
  }
  const fora = (dia: Dia) => foraDoVinculoOuDoPeriodo(pedido, dia)
  const daJornada = datas.map(descansoDaJornada)
  // Tirada do posto por engano, ou antes de tempo, a pessoa trabalhou dias de que a escala já não fala.
  const semServico = (dia: Dia) =>
    zeradoSemVale(pedido, dia) || (semPosto(pedido, escala, dia) && !veioTrabalhar(pedido, dia))
  const descansos = datas.map((dia, i) => (semServico(dia) ? 'folga-da-escala' : daJornada[i]!))
  const deEscala = datas.filter((_, i) => !descansos[i])
  const tratados = tratarNosDoisModos(pedido, deEscala, fora)
  const { doModo, descontos, avisos } = tratados

  // Os dias da ficha são os de um mês inteiro, sem escala zerada: valem na proporção dos de escala que dão transporte.
  const daFicha = diasPorMes(pedido.diasMesVT)
  const doMesInteiro = daJornada.filter(descanso => !descanso).length
  const contar = (vale: Vale, disponiveis: number) =>
    vale === 'vt' && daFicha && disponiveis ? Math.round((daFicha * disponiveis) / doMesInteiro) : disponiveis
  const explicar = (vale: Vale, disponiveis: number) => {
    const tirados = descontos.map(d => (d[TIRA[vale]] ? ` − ${d[TIRA[vale]]} ${d.rotulo}` : '')).join('')
    const naEscala = `${pluralizar(deEscala.length, 'dia de escala', 'dias de escala')}${tirados} = ${disponiveis}`
    return vale === 'vt' && daFicha
      ? `${naEscala}; ${daFicha} dia(s)/mês da ficha × ${disponiveis} de ${doMesInteiro} = ${contar(vale, disponiveis)}`
      : naEscala
  }

  let proximo = 0
  const dias = datas.map((data, i): DiaDoBeneficio => {
    if (descansos[i]) return { data, escala: false, vt: false, vr: false, motivo: fora(data) ?? descansos[i] }
    const { vt, vr, va, motivo } = doModo[proximo++]!
    return va === vr ? { data, escala: true, vt, vr, motivo } : { data, escala: true, vt, vr, va, motivo }
  })
  const folgaTrabalhada = ({ data, status }: { data: Dia; status: string }) =>
    status === 'extra' && !!descansos[datas.indexOf(data)] && !fora(data)
  return {
    competencia,
    modo,
    origem: 'escala',
    dias,
    descontos,
    avisos,
    vtPelaFicha: daFicha !== null,
    diasDeEscalaNoMes: deEscala.length,
    diasDeEscala: doModo.filter(({ motivo }) => !ehForaDaConta(motivo)).length,
    extrasNaoContados: modo === 'realizado' ? semNulos(pedido.frequencia).filter(folgaTrabalhada).length : 0,
    ...totais(tratados, contar, explicar),
  }
}

/** Sem escala que diga os dias, o número sai do cadastrado, na proporção dos dias de calendário disponíveis. */
function diasEstimados(pedido: PedidoDosDias, motivoEscala: string): DiasDoBeneficio {
  const { competencia, modo } = pedido
  const datas = datasDoMes(competencia)
  const doPerfil = diasPorMes(pedido.diasMesPerfil)
  const daFicha = diasPorMes(pedido.diasMesVT)
  const base = (vale: Vale) => (vale === 'vt' ? (daFicha ?? doPerfil) : doPerfil)
  const zerada = (dia: Dia) => (zeradoSemVale(pedido, dia) ? 'folga-da-escala' : null)
  const tratados = tratarNosDoisModos(pedido, datas, dia => foraDoVinculoOuDoPeriodo(pedido, dia) ?? zerada(dia))
  const contar = (vale: Vale, disponiveis: number) => Math.round(((base(vale) ?? 0) * disponiveis) / datas.length)
  const explicar = (vale: Vale, disponiveis: number) =>
    base(vale)
      ? `${base(vale)} dia(s)/mês cadastrados × ${disponiveis} de ${datas.length} dias de calendário disponíveis = ${contar(vale, disponiveis)} (estimativa)`
      : 'sem escala e sem "dias por mês" cadastrado = 0'
  const aviso = base('vt')
    ? `Dias ESTIMADOS: ${motivoEscala}, então o número saiu do "dias por mês" cadastrado, na proporção dos dias de calendário disponíveis. Corrija a lotação para a conta ser dia a dia.`
    : `Dias do mês indefinidos: ${motivoEscala} e nenhum "dias por mês" no perfil de benefício ou na ficha — nenhum dia foi comprado. Corrija a lotação ou o perfil.`
  return {
    competencia,
    modo,
    dias: [],
    diasDeEscalaNoMes: 0,
    diasDeEscala: 0,
    extrasNaoContados: 0,
    origem: base('vt') ? 'perfil' : 'nenhuma',
    vtPelaFicha: daFicha !== null,
    descontos: tratados.descontos,
    avisos: [...tratados.avisos, aviso],
    ...totais(tratados, contar, explicar),
  }
}

export function diasDoBeneficio(pedido: PedidoDosDias): DiasDoBeneficio {
  const { escala, competencia } = pedido
  if (!ehMes(competencia))
    return diasSemContagem(pedido, `A competência "${competencia}" não é um mês — nenhum dia foi contado.`)
  if (!escala) return diasEstimados(pedido, 'a pessoa não tem escala')
  // Sem regra todo dia seria de trabalho: basta um trecho assim para o mês não se poder contar.
  const jornadas = escala.jornadasAnteriores?.length
    ? datasDoMes(competencia).flatMap(dia => (semPosto(pedido, escala, dia) ? [] : jornadaNaData(escala, dia)))
    : [escala]
  const semRegra = jornadas.find(escalaSemRegra)
  if (!semRegra) return contarNaEscala(pedido, escala)
  const { tipoJornada } = semRegra
  return diasEstimados(
    pedido,
    tipoJornada ? `a escala "${tipoJornada}" não diz que dias se trabalha` : 'a pessoa não tem escala',
  )
}

/** Há dia de trabalho no vínculo e no período, ainda que a pessoa se ausente em todos. */
export function temDiaDeEscala({ origem, competencia, diasDeEscala, descontos }: DiasDoBeneficio): boolean {
  if (origem !== 'perfil') return diasDeEscala > 0
  const fora = descontos.reduce((soma, { motivo, dias }) => soma + (ehForaDaConta(motivo) ? dias : 0), 0)
  return fora < datasDoMes(competencia).length
}

/** Por que não há nenhum dia; nulo quando há. */
export function porQueZeroDias(dias: DiasDoBeneficio, vale: Vale): string | null {
  if (diasDoVale(dias, vale) > 0) return null
  if (dias.origem === 'nenhuma') return dias.avisos.at(-1) ?? 'dias do mês indefinidos'
  if (dias.origem === 'escala' && !dias.diasDeEscalaNoMes) return 'a escala não tem nenhum dia de trabalho neste mês'
  const tira = TIRA[vale]
  const descontos = dias.descontos.filter(desconto => desconto[tira]).sort((a, b) => b[tira] - a[tira])
  if (descontos.length)
    return `${descontos.map(desconto => `${desconto[tira]} dia(s) ${desconto.rotulo}`).join(', ')} — ${descontos[0]!.porque}`
  if (vale === 'vt') return dias.explicacaoVT
  return (vale === 'va' && dias.explicacaoVA) || dias.explicacaoVR
}
