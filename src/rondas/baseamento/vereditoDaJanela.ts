/*
 * Turns the measured minutes of a window into what people read: whether the agreed share was met,
 * what went wrong and when, how long was spent at each point, and how each point ended the day.
 * The target is computed first, and the verdict picks its wording from it and from whether the
 * window is still open. Time per point and coverage are separate readings of the same trechos, and
 * do not depend on the verdict. Nothing is stored; each result comes from the summaries passed in.
 */
import { horaDoInstante } from '@/data/calendario/fuso'
import { formatarMinutosDoRastro } from '@/data/mapa/rastro'
import { comInicialMaiuscula, emLista } from '@/data/texto/basico'
import type { JanelaBase, PontoDeRonda } from '../tipos'
import { modoDaJanela } from './janelas'
import type { ResumoDaJanela, TrechoDaJanela } from './minutosDasJanelas'

export const formatarMinutos = formatarMinutosDoRastro

export interface MetaDaJanela {
  meta: number
  /** Quanto da janela inteira tem de ser no ponto. */
  exigidoMin: number
  /**
   * Minutes at the point still owed; zero once the target is reached, not negative.
   */
  faltamMin: number
  /** O que falta já não cabe no que resta da janela. */
  impossivel: boolean
  cumprida: boolean
}

type Minutos = Pick<ResumoDaJanela, 'minutosJanela' | 'minutos' | 'noPonto'>

/** Nula quando nada se combinou. */
export function metaDaJanela({ metaPct }: Pick<JanelaBase, 'metaPct'>, resumo: Minutos): MetaDaJanela | null {
  // A missing, zero, negative or NaN percentage counts as no agreement, and callers must handle
  // the null.
  if (typeof metaPct !== 'number' || !(metaPct > 0)) return null
  const { minutosJanela, minutos, noPonto } = resumo
  // A 720-minute window at 90% asks for 648 minutes. The share is taken over the whole window, not
  // over the time elapsed, so the requirement does not move while the window runs.
  const exigidoMin = Math.round((minutosJanela * metaPct) / 100)
  const faltamMin = Math.max(0, exigidoMin - noPonto)
  // With 648 required, 600 at the point and 690 elapsed, 48 are missing and 30 remain, so it is
  // 'impossivel'. Once 'cumprida' holds nothing is missing, so the two flags cannot both be true.
  return {
    meta: metaPct,
    exigidoMin,
    faltamMin,
    impossivel: faltamMin > Math.max(0, minutosJanela - minutos),
    cumprida: noPonto >= exigidoMin,
  }
}

export interface FalhaDaJanela {
  tipo: 'sem-ronda' | 'fora' | 'sem-prova'
  minutos: number
  quando: string
  /**
   * True for time uncovered or away from the point; time without proof is reported but not held as
   * a fault.
   */
  grave: boolean
  texto: string
}

export type TomDoVeredito = 'andamento' | 'sem-meta' | 'bom' | 'ruim'

export interface VereditoDaJanela {
  tom: TomDoVeredito
  periodo: string
  veredito: 'EM ANDAMENTO' | 'SEM COMBINADO CADASTRADO' | 'CUMPRIU' | 'NÃO CUMPRIU'
  explicacao: string
  falhas: FalhaDaJanela[]
  /** Com a janela aberta: se ainda se chega ao combinado. */
  aindaDa?: string
  comoEstaIndo?: string
  notaDoVerde?: string
}

/**
 * How many occurrences are written out in full before the rest are summed up as a count.
 */
const VEZES_A_VISTA = 3

/**
 * Lists the stretches in one situation, in the order received. Five of them give three written
 * periods followed by "e mais 2 vezes"; with three or fewer, 'outras' is zero or negative and no
 * tail is added.
 */
function quandoFoi(trechos: readonly TrechoDaJanela[], situacao: TrechoDaJanela['situacao']): string {
  const vezes = trechos
    .filter(trecho => trecho.situacao === situacao)
    .map(({ deMs, ateMs }) => `das ${horaDoInstante(deMs)} às ${horaDoInstante(ateMs)}`)
  const outras = vezes.length - VEZES_A_VISTA
  const escritas = vezes.slice(0, VEZES_A_VISTA).join(', ')
  return outras > 0 ? `${escritas} e mais ${outras} ${outras === 1 ? 'vez' : 'vezes'}` : escritas
}

/**
 * Builds all three kinds of failure, drops those with no minutes and puts the longest first. The
 * situation 'descoberto' becomes 'sem-ronda' and 'sem-sinal' becomes 'sem-prova', so the two
 * vocabularies must be kept in step.
 */
function falhasDaJanela({ trechos, descoberto, fora, semSinal, soImprecisas }: ResumoDaJanela): FalhaDaJanela[] {
  const falha = (
    tipo: FalhaDaJanela['tipo'],
    minutos: number,
    situacao: TrechoDaJanela['situacao'],
    dizer: (quando: string) => string,
  ): FalhaDaJanela => {
    const quando = quandoFoi(trechos, situacao)
    return { tipo, minutos, quando, grave: tipo !== 'sem-prova', texto: `${formatarMinutos(minutos)} ${dizer(quando)}` }
  }
  return [
    falha(
      'sem-ronda',
      descoberto,
      'descoberto',
      quando => `sem baseamento aberto no aparelho — ${quando}. Nesse período o sistema não recebeu posição nenhuma.`,
    ),
    falha('fora', fora, 'fora', quando => `com a viatura fora do ponto — ${quando}.`),
    falha(
      'sem-prova',
      semSinal,
      'sem-sinal',
      quando =>
        `sem conseguirmos provar onde a viatura estava — ${quando}. ${soImprecisas ? 'O aparelho só mandou posições imprecisas.' : 'O aparelho parou de mandar posição.'} Esse tempo não foi contado como cumprido, e também não conta como falta.`,
    ),
  ]
    .filter(({ minutos }) => minutos > 0)
    .sort((a, b) => b.minutos - a.minutos)
}

/** "07:00–19:00"; a que se pausou a meio diz só as horas que se pediam. */
export const horasPedidas = ({ partes }: Pick<ResumoDaJanela, 'partes'>): string =>
  emLista(partes.map(({ deMs, ateMs }) => `${horaDoInstante(deMs)}–${horaDoInstante(ateMs)}`))

/** O que se diz ao cliente e à operação de uma janela. Só o tempo no ponto conta para o combinado. */
export function vereditoDaJanela(janela: JanelaBase, resumo: ResumoDaJanela): VereditoDaJanela {
  const { partes, emAndamento, minutos, minutosJanela, noPonto, tolerado } = resumo
  const meta = metaDaJanela(janela, resumo)
  const inteira = formatarMinutos(minutosJanela)
  const ficou = formatarMinutos(noPonto)
  const base = {
    periodo: comInicialMaiuscula(
      emLista(partes.map(({ deMs, ateMs }) => `das ${horaDoInstante(deMs)} às ${horaDoInstante(ateMs)}`)),
    ),
    falhas: falhasDaJanela(resumo),
    ...(tolerado > 0 && {
      notaDoVerde: `O tempo no ponto inclui ${formatarMinutos(tolerado)} de saídas curtas, que a tolerância cobre.`,
    }),
  }
  // An open window is settled before the target is looked at, so it gets no pass or fail yet, even
  // if the target is already met or out of reach.
  if (emAndamento) {
    const restam = formatarMinutos(Math.max(0, minutosJanela - minutos))
    // Without a target the zero is a mere filler: the sentence chosen below then speaks just of
    // the time remaining.
    const faltam = formatarMinutos(meta?.faltamMin ?? 0)
    const aindaDa = !meta
      ? `Restam ${restam} deste período.`
      : meta.cumprida
        ? `O combinado de ${meta.meta}% já está cumprido. Restam ${restam} deste período.`
        : meta.impossivel
          ? `NÃO ALCANÇA MAIS o combinado de ${meta.meta}%: faltam ${faltam} no ponto e só restam ${restam}.`
          : `Ainda dá: faltam ${faltam} no ponto e restam ${restam} de período.`
    // The elapsed time is shown as at least one minute, so a window that has just opened does not
    // speak of zero minutes gone.
    return {
      ...base,
      tom: 'andamento',
      veredito: 'EM ANDAMENTO',
      explicacao: `Este período vai até ${janela.fim}. Até agora a viatura ficou ${ficou} no ponto, de ${inteira} contratados.`,
      aindaDa,
      comoEstaIndo: `Do tempo que já correu (${formatarMinutos(Math.max(1, minutos))}), ficou ${ficou} no ponto.`,
    }
  }
  // From here on the window is closed. With no target the figures are told without judging them.
  if (!meta)
    return {
      ...base,
      tom: 'sem-meta',
      veredito: 'SEM COMBINADO CADASTRADO',
      explicacao: `A viatura ficou ${ficou} no ponto, de ${inteira} do período. Não há mínimo combinado cadastrado para este horário, então o sistema não diz se cumpriu ou não.`,
    }
  const combinado = `O combinado é no mínimo ${formatarMinutos(meta.exigidoMin)} no ponto. A viatura ficou ${ficou}`
  return meta.cumprida
    ? { ...base, tom: 'bom', veredito: 'CUMPRIU', explicacao: `${combinado}.` }
    : {
        ...base,
        tom: 'ruim',
        veredito: 'NÃO CUMPRIU',
        explicacao: `${combinado} — faltaram ${formatarMinutos(meta.faltamMin)}.`,
      }
}

export interface TempoNoPonto {
  nome: string
  primeiraEm: number
  ultimaEm: number
  minutos: number
  vezes: number
}

/**
 * Adds up the stay at each point over several windows, keyed by name, so points with the same name
 * share one row. Stretches away from a point or without a name are skipped, and the rows come out
 * by first arrival.
 */
export function tempoPorPonto(resumos: readonly Pick<ResumoDaJanela, 'trechos'>[]): TempoNoPonto[] {
  const porNome = new Map<string, TempoNoPonto>()
  for (const { deMs, ateMs, situacao, pontoNome: nome } of resumos.flatMap(({ trechos }) => trechos)) {
    if (situacao !== 'no-ponto' || !nome) continue
    // Count and minutes start at zero because the current stretch is added just below. Rounding is
    // per stretch: two of 90 seconds give 2 + 2 = 4 minutes, not 3.
    const antes = porNome.get(nome) ?? { nome, primeiraEm: deMs, ultimaEm: ateMs, minutos: 0, vezes: 0 }
    porNome.set(nome, {
      nome,
      primeiraEm: Math.min(antes.primeiraEm, deMs),
      ultimaEm: Math.max(antes.ultimaEm, ateMs),
      minutos: antes.minutos + Math.round((ateMs - deMs) / 60_000),
      vezes: antes.vezes + 1,
    })
  }
  return [...porNome.values()].sort((a, b) => a.primeiraEm - b.primeiraEm)
}

/** Do que menos diz ao que mais diz: o estado de um ponto só sobe. */
const COBERTURAS = ['sem-janela', 'nao-coberto', 'alternativa-coberta', 'no-ponto'] as const

export type CoberturaDoPonto = (typeof COBERTURAS)[number]

/**
 * A point missing from the map arrives as undefined and counts as not covered.
 */
export const estaCoberto = (cobertura: CoberturaDoPonto | undefined): boolean =>
  cobertura === 'no-ponto' || cobertura === 'alternativa-coberta'

/** Como ficou cada ponto num dia. Numa janela compartilhada, quem ficou num ponto cobriu também os outros. */
export function coberturaDosPontos(
  resumos: readonly Pick<ResumoDaJanela, 'janela' | 'trechos'>[],
  pontos: readonly Pick<PontoDeRonda, 'id' | 'nome'>[],
): Map<string, CoberturaDoPonto> {
  // Every point starts at the lowest state, and one that no window asks for stays there.
  const coberturas = new Map<string, CoberturaDoPonto>(pontos.map(({ id }) => [id, 'sem-janela']))
  const idDoNome = new Map(pontos.map(({ id, nome }) => [nome, id]))
  // Moves a point up the COBERTURAS order and ignores any step down, so a window missed later in
  // the list cannot erase a presence found earlier.
  const subir = (id: string, para: CoberturaDoPonto) => {
    if (COBERTURAS.indexOf(para) > COBERTURAS.indexOf(coberturas.get(id)!)) coberturas.set(id, para)
  }
  for (const { janela, trechos } of resumos) {
    // Window ids that are not among the points given are dropped, which is also what keeps the
    // lookup inside 'subir' from coming back undefined.
    const daJanela = janela.pontoIds.filter(id => coberturas.has(id))
    // The stretches name their point, so names are turned back into ids; an absent or unknown name
    // adds nothing.
    const ficou = new Set(
      trechos.flatMap(({ situacao, pontoNome }) => (situacao === 'no-ponto' && idDoNome.get(pontoNome ?? '')) || []),
    )
    const cobriu = daJanela.some(id => ficou.has(id))
    // Take a window over A and B where the vehicle stayed at A: A becomes 'no-ponto', and B
    // 'alternativa-coberta' if the window is shared, otherwise 'nao-coberto'.
    for (const id of daJanela) {
      subir(id, 'nao-coberto')
      if (ficou.has(id)) subir(id, 'no-ponto')
      else if (cobriu && modoDaJanela(janela) === 'compartilhado') subir(id, 'alternativa-coberta')
    }
  }
  return coberturas
}
