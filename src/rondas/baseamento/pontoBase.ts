import { type Dia, somarDias } from '@/data/calendario/dias'
import { paraMs, partesNoFuso } from '@/data/calendario/fuso'
import { agruparPor } from '@/data/empresa/agruparPor'
import {
  FALHA_DE_POSICAO_MS,
  type Julgamento,
  julgarLugar,
  type LeituraJulgada,
  MINUTOS_DE_VALIDADE_DA_LEITURA,
  oQueSeProvou,
  soPorAlto,
  TOLERANCIAS,
} from '@/data/mapa/lugar'
import { distanciaEmMetros, pontoArredondado, posicaoValida } from '@/data/mapa/posicao'
import type { JanelaBase, PontoDeRonda, PosicaoDaRonda, Ronda } from '../tipos'
import {
  estaLigada,
  janelasAbertas,
  janelasNumeradas,
  limitesDaJanela,
  minutosDaHora,
  modoDaJanela,
  rodaNoDiaDaSemana,
} from './janelas'

const SEGUNDOS_ENTRE_LEITURAS = 60
const METROS_ENTRE_LEITURAS = 25
/** De cada telefone. Doze horas, de minuto em minuto: são uns 100 kB. */
export const MAX_LEITURAS_NA_TRILHA = 720
export const TOLERANCIA_PADRAO_MIN = 10
const ANTECEDENCIA_PADRAO_MIN = 15
export const CARENCIA_APOS_JANELA_MIN = 10

const MS_POR_MINUTO = 60_000
const MINUTOS_DO_DIA = 1_440

type PontoBase = Pick<PontoDeRonda, 'id' | 'nome' | 'lat' | 'lng' | 'raioM'>

export const minutoDoDia = (ms: number): number => {
  const { hora, minuto } = partesNoFuso(ms)
  return hora * 60 + minuto
}

export const posicaoLegivel = (posicao: Partial<PosicaoDaRonda> | null | undefined): posicao is PosicaoDaRonda =>
  Number.isFinite(posicao?.lat) && Number.isFinite(posicao?.lng)

interface JulgamentoNosPontos<P> extends Julgamento {
  /** Aquele em que se está. */
  ponto: P | null
}

const LONGE_DE_TODOS = { onde: 'longe', distanciaM: null, ponto: null } as const

/** O mais perto em que se está; em nenhum, uma só dúvida basta para não se dizer que se está longe. */
function julgarNosPontos<P extends PontoBase>(pontos: readonly P[], leitura: PosicaoDaRonda): JulgamentoNosPontos<P> {
  let dito: JulgamentoNosPontos<P> = LONGE_DE_TODOS
  for (const ponto of pontos) {
    const { onde, distanciaM } = julgarLugar(ponto, leitura, TOLERANCIAS.baseamento)
    if (onde === 'aqui' ? !dito.ponto || distanciaM! < dito.distanciaM! : onde === 'duvida' && !dito.ponto)
      dito = { onde, distanciaM, ponto: onde === 'aqui' ? ponto : null }
  }
  return dito
}

/** As posições de cada telefone. A que não diz de qual é continua as do que falou antes dela. */
export function porTelefone(posicoes: readonly (PosicaoDaRonda | null | undefined)[]): PosicaoDaRonda[][] {
  const legiveis = posicoes.filter(posicaoLegivel)
  let qual = legiveis.find(({ aparelho }) => aparelho)?.aparelho
  return [...agruparPor(legiveis, ({ aparelho }) => (qual = aparelho ?? qual)).values()]
}

/** O que as posições de um telefone provam, na ordem do tempo: em que ponto estava, em nenhum, ou que não se sabe. */
export function ondeEsteve<P extends PontoBase>(
  pontos: readonly P[],
  posicoes: readonly PosicaoDaRonda[],
  periodo = { deMs: -Infinity, ateMs: Infinity },
): (LeituraJulgada<JulgamentoNosPontos<P>> & { ateMs: number })[] {
  const noMapa = pontos.filter(posicaoValida)
  const lidas = posicoes.flatMap(posicao => {
    const ms = paraMs(posicao.em)
    if (ms === null) return []
    const ateMs = Math.max(ms, paraMs(posicao.ate) ?? ms)
    if (ateMs < periodo.deMs || ms > periodo.ateMs) return []
    return { ms, ateMs, precisaoM: posicao.precisaoM, julgamento: julgarNosPontos(noMapa, posicao) }
  })
  return oQueSeProvou(lidas.sort((a, b) => a.ms - b.ms))
}

export interface PontoPermitido {
  id: string
  nome: string
  distM: number | null
}

export interface SituacaoNoPonto {
  situacao: 'livre' | 'sem-sinal' | 'no-ponto' | 'a-caminho' | 'fora'
  janelasAtivas: JanelaBase[]
  pontoAtual: (PontoPermitido & { distM: number }) | null
  /** O mais perto primeiro. */
  permitidos: PontoPermitido[]
  minutosFora: number | null
  minutosSemSinal: number | null
  /** Duas janelas abertas, e uma delas só aceita um ponto. */
  conflito: boolean
}

interface NoPontoAgora {
  janelas: readonly JanelaBase[]
  diasSemana: readonly number[] | null | undefined
  pontos: readonly PontoBase[]
  trilha: readonly PosicaoDaRonda[]
  ultimaPosicao: PosicaoDaRonda | null
  /** Quem começou a meio da janela não falta ao ponto desde que ela abriu. */
  iniciadaEm: string
  agoraMs: number
}

const minutosDesde = (ms: number, agoraMs: number): number => Math.max(0, Math.floor((agoraMs - ms) / MS_POR_MINUTO))

/** O telefone fala, e nada do que disse há pouco serve para saber onde está. */
export const soPosicaoImprecisa = ({
  situacao,
  minutosSemSinal,
}: Pick<SituacaoNoPonto, 'situacao' | 'minutosSemSinal'>): boolean =>
  situacao === 'sem-sinal' && minutosSemSinal !== null && minutosSemSinal <= MINUTOS_DE_VALIDADE_DA_LEITURA

/**
 * Desde quando se falta a estes pontos. Antes de a janela abrir podia estar-se noutro, ou em nenhum; se a anterior já pedia os
 * mesmos, quem saiu pouco antes de ela acabar está fora desde então.
 */
function foraDesde(
  { janelas, diasSemana }: Pick<NoPontoAgora, 'janelas' | 'diasSemana'>,
  pontoIds: ReadonlySet<string>,
  abriuMs: number,
  noPontoMs: number | undefined,
): number {
  let desde = abriuMs
  while (noPontoMs !== undefined && noPontoMs < desde) {
    const antes = janelasAbertas(janelas, diasSemana, desde - 1)
    if (!antes.length || antes.some(({ janela }) => janela.pontoIds.some(id => !pontoIds.has(id)))) return desde
    desde = Math.min(...antes.map(({ deMs }) => deMs))
  }
  return noPontoMs ?? abriuMs
}

/** Se a viatura está agora onde a janela aberta a quer. */
export function situacaoNoPontoAgora({
  janelas,
  diasSemana,
  pontos,
  trilha,
  ultimaPosicao,
  iniciadaEm,
  agoraMs,
}: NoPontoAgora): SituacaoNoPonto {
  const abertas = janelasAbertas(janelas, diasSemana, agoraMs)
  const janelasAtivas = abertas.map(({ janela }) => janela)
  const daqui = new Set(janelasAtivas.flatMap(({ pontoIds }) => pontoIds))
  const dasJanelas = pontos.filter(({ id }) => daqui.has(id))
  const lidaEm = ultimaPosicao && paraMs(ultimaPosicao.em)
  const base = {
    janelasAtivas,
    pontoAtual: null,
    permitidos: dasJanelas
      .map(ponto => ({
        id: ponto.id,
        nome: ponto.nome,
        distM: ultimaPosicao && Math.round(distanciaEmMetros(ponto, ultimaPosicao)),
      }))
      .sort((a, b) => (a.distM ?? Infinity) - (b.distM ?? Infinity)),
    minutosFora: null,
    minutosSemSinal: lidaEm === null ? null : minutosDesde(lidaEm, agoraMs),
    conflito: janelasAtivas.length > 1 && janelasAtivas.some(janela => modoDaJanela(janela) === 'fixo'),
  }
  if (!dasJanelas.length) return { ...base, situacao: 'livre' }
  const deCadaUm = porTelefone([...trilha, ultimaPosicao]).map(posicoes =>
    ondeEsteve(dasJanelas, posicoes).filter(({ julgamento }) => julgamento.onde !== 'duvida'),
  )
  const ultimas = deCadaUm
    .flatMap(provadas => provadas.at(-1) ?? [])
    .filter(({ ateMs }) => minutosDesde(ateMs, agoraMs) <= MINUTOS_DE_VALIDADE_DA_LEITURA)
    .sort((a, b) => b.ateMs - a.ateMs)
  // O telefone que saiu não tira do ponto o que lá ficou.
  const ultima = ultimas.find(({ julgamento }) => julgamento.ponto) ?? ultimas[0]
  if (!ultima) return { ...base, situacao: 'sem-sinal' }
  const { ponto, distanciaM } = ultima.julgamento
  if (ponto)
    return {
      ...base,
      situacao: 'no-ponto',
      pontoAtual: { id: ponto.id, nome: ponto.nome, distM: Math.round(distanciaM ?? 0) },
    }

  const noPonto = deCadaUm
    .flatMap(provadas => provadas.findLast(({ julgamento }) => julgamento.ponto) ?? [])
    .sort((a, b) => b.ateMs - a.ateMs)[0]
  const abriuMs = Math.min(...abertas.map(({ deMs }) => deMs))
  const desde = foraDesde({ janelas, diasSemana }, daqui, abriuMs, noPonto?.ateMs)
  const minutosFora = minutosDesde(Math.max(desde, paraMs(iniciadaEm) ?? desde), agoraMs)
  const tolerancia = Math.max(...janelasAtivas.map(({ toleranciaMin }) => toleranciaMin ?? TOLERANCIA_PADRAO_MIN))
  return { ...base, situacao: minutosFora <= tolerancia ? 'a-caminho' : 'fora', minutosFora }
}

const minutosAte = (de: number, ate: number): number => (ate - de + MINUTOS_DO_DIA) % MINUTOS_DO_DIA

/** Acabou a última janela, e já passou o tempo de quem ainda está a sair dela. */
export function deveEncerrarBase(
  janelas: readonly JanelaBase[] | null | undefined,
  diasSemana: readonly number[] | null | undefined,
  iniciadaEm: unknown,
  agoraMs: number,
): boolean {
  const ligadas = (janelas ?? []).filter(estaLigada)
  if (!ligadas.length) return true
  const inicio = paraMs(iniciadaEm)
  if (baseEmServico({ janelas, diasSemana, agoraMs }) || inicio === null) return false
  const minutosDoDia = minutoDoDia(agoraMs)
  const acabouAgora = ligadas.some(
    ({ fim }) => minutosAte(minutosDaHora(fim), minutosDoDia) <= CARENCIA_APOS_JANELA_MIN,
  )
  return !acabouAgora && agoraMs - inicio > CARENCIA_APOS_JANELA_MIN * MS_POR_MINUTO
}

export interface ProximaJanela {
  janela: JanelaBase
  indice: number
  total: number
  emMs: number
  faltamMin: number
}

export function proximaJanela(
  janelas: readonly JanelaBase[] | null | undefined,
  agoraMs: number,
  diasSemana?: readonly number[] | null,
): ProximaJanela | undefined {
  const { dataISO: hoje } = partesNoFuso(agoraMs)
  const dias: Dia[] = Array.from({ length: 8 }, (_, i) => somarDias(hoje, i))
  return janelasNumeradas(janelas)
    .flatMap(numerada => {
      const emMs = dias
        .filter(dia => rodaNoDiaDaSemana(diasSemana, dia))
        .map(dia => limitesDaJanela(dia, numerada.janela).deMs)
        .find(deMs => deMs > agoraMs)
      return emMs === undefined ? [] : { ...numerada, emMs, faltamMin: Math.round((emMs - agoraMs) / MS_POR_MINUTO) }
    })
    .sort((a, b) => a.emMs - b.emMs)[0]
}

/** Se uma janela está aberta, ou abre daqui a pouco, contando o dia em que ela começa. */
export const baseEmServico = ({
  janelas,
  diasSemana,
  agoraMs,
  antecedenciaMin = ANTECEDENCIA_PADRAO_MIN,
}: {
  janelas: readonly JanelaBase[] | null | undefined
  diasSemana?: readonly number[] | null
  agoraMs: number
  antecedenciaMin?: number
}): boolean =>
  [agoraMs, agoraMs + antecedenciaMin * MS_POR_MINUTO].some(ms => janelasAbertas(janelas, diasSemana, ms).length > 0)

/**
 * O início ("07:00") do turno que já podia ter começado depois de esta pessoa ter chegado. Num posto de 24 horas a ronda nunca
 * acaba sozinha, e quem está lá pode já ser outro.
 */
export function turnoPorAssumir(
  { janelasBase, diasSemana }: Pick<Ronda, 'janelasBase' | 'diasSemana'>,
  iniciadaEm: string,
  agoraMs: number,
): string | null {
  const antecedenciaMs = ANTECEDENCIA_PADRAO_MIN * MS_POR_MINUTO
  const chegouMs = paraMs(iniciadaEm) ?? agoraMs
  return (
    [agoraMs, agoraMs + antecedenciaMs]
      .flatMap(ms => janelasAbertas(janelasBase, diasSemana, ms))
      .filter(({ deMs }) => chegouMs < deMs - antecedenciaMs)
      .sort((a, b) => b.deMs - a.deMs)[0]?.janela.inicio ?? null
  )
}

const PARTE_RECENTE_MS = 2 * 60 * MS_POR_MINUTO
const PRECISAO_MAXIMA_M = 100
const ESPACAMENTO_MAXIMO = 60
const LUGAR_PARA_A_HORA_SEGUINTE = 60

const precisaoDe = ({ precisaoM }: PosicaoDaRonda): number => Math.min(Math.max(precisaoM ?? 0, 0), PRECISAO_MAXIMA_M)

const andou = (de: PosicaoDaRonda, ate: PosicaoDaRonda): boolean =>
  distanciaEmMetros(de, ate) >= Math.max(METROS_ENTRE_LEITURAS, precisaoDe(de), precisaoDe(ate))

interface Lida {
  leitura: PosicaoDaRonda
  ms: number
  /** Até quando esteve ali. */
  ateMs: number
}

const RAIO_DA_PARADA_M = 25

const ehImprecisa = ({ leitura }: Lida): boolean => soPorAlto(leitura.precisaoM)
const semFalha = (lida: Lida, seguinte: Lida): boolean => seguinte.ms - lida.ateMs <= FALHA_DE_POSICAO_MS

/** As duas numa só, no meio delas e até quando se soube; nulo para quem andou, ou perdeu o sinal pelo meio. */
function continuando(parada: Lida, seguinte: Lida): Lida | null {
  const [a, b] = [parada.leitura, seguinte.leitura]
  const erroM = (a.precisaoM ?? 0) + (b.precisaoM ?? 0)
  const metros = distanciaEmMetros(a, b)
  if (!semFalha(parada, seguinte) || ehImprecisa(parada) !== ehImprecisa(seguinte)) return null
  if (metros - erroM > RAIO_DA_PARADA_M) return null
  // Pela primeira leitura só, quem chegou ao ponto ficaria a noite toda na beirada dele.
  const peso = (lida: Lida) => lida.ateMs - lida.ms + MS_POR_MINUTO
  const parte = peso(seguinte) / (peso(parada) + peso(seguinte))
  const meio = { lat: a.lat + (b.lat - a.lat) * parte, lng: a.lng + (b.lng - a.lng) * parte }
  const ateMs = Math.max(parada.ateMs, seguinte.ateMs)
  return { ms: parada.ms, ateMs, leitura: { ...a, ...pontoArredondado(meio), ate: new Date(ateMs).toISOString() } }
}

/** A leitura imprecisa entre duas boas não diz nada que elas não digam. */
function semImprecisasDoMeio(lidas: readonly Lida[]): Lida[] {
  const boas = lidas.filter(lida => !ehImprecisa(lida))
  let seguinte = 0
  return lidas.filter(lida => {
    while (boas[seguinte] && boas[seguinte]!.ms <= lida.ms) seguinte++
    const [antes, depois] = [boas[seguinte - 1], boas[seguinte]]
    return !ehImprecisa(lida) || !antes || !depois || !semFalha(antes, depois)
  })
}

/** Quem ficou parado cabe numa leitura só, e nada se perde de quando chegou nem de quando saiu. */
function juntarParadas(lidas: readonly Lida[]): Lida[] {
  const ficam: Lida[] = []
  for (const lida of semImprecisasDoMeio(lidas)) {
    const ultima = ficam.at(-1)
    const juntas = ultima && continuando(ultima, lida)
    if (juntas) ficam[ficam.length - 1] = juntas
    else ficam.push(lida)
  }
  return ficam
}

/** Uma leitura por espaço de tempo, e toda parada que dure mais do que ele. */
function rarear(lidas: readonly Lida[], espacoMs: number): Lida[] {
  const ficam: Lida[] = []
  for (const lida of lidas) {
    const ultima = ficam.at(-1)
    if (!ultima || lida.ateMs - ultima.ateMs >= espacoMs) ficam.push(lida)
  }
  return ficam
}

/** A trilha com as leituras novas, sem as que não dizem nada; a parte antiga rareia quando ela enche. */
export function afinarTrilha(trilha: readonly PosicaoDaRonda[], novas: readonly PosicaoDaRonda[]): PosicaoDaRonda[] {
  const leituras = [...trilha, ...novas]
    .flatMap((leitura): Lida[] => {
      const ms = paraMs(leitura?.em)
      if (ms === null || !posicaoLegivel(leitura)) return []
      return [{ leitura, ms, ateMs: Math.max(ms, paraMs(leitura.ate) ?? ms) }]
    })
    .sort((a, b) => a.ms - b.ms)
  const ficam: Lida[] = []
  for (const lida of leituras) {
    const ultima = ficam.at(-1)
    const passaram = ultima ? lida.ms - ultima.ms : Infinity
    if (passaram < 1_000) continue
    if (passaram >= SEGUNDOS_ENTRE_LEITURAS * 1_000 || andou(ultima!.leitura, lida.leitura)) ficam.push(lida)
  }
  if (ficam.length <= MAX_LEITURAS_NA_TRILHA) return ficam.map(({ leitura }) => leitura)

  const corte = ficam.at(-1)!.ms - PARTE_RECENTE_MS
  const recentes = ficam.filter(({ ms }) => ms >= corte)
  const antigas = juntarParadas(ficam.filter(({ ms }) => ms < corte))
  // Com lugar para a hora seguinte: a trilha que muda inteira sobe inteira, e não pode ser a cada minuto.
  const cabem = MAX_LEITURAS_NA_TRILHA - LUGAR_PARA_A_HORA_SEGUINTE - recentes.length
  let raras = antigas
  for (let vezes = 1; raras.length > cabem && vezes <= ESPACAMENTO_MAXIMO; vezes++)
    raras = rarear(antigas, vezes * SEGUNDOS_ENTRE_LEITURAS * 1_000)
  return [...raras, ...recentes].slice(-MAX_LEITURAS_NA_TRILHA).map(({ leitura }) => leitura)
}
