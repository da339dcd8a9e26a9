/*
 * Plans how swapped days repeat in the future, without writing them. The request is validated
 * first, then each origin day yields candidate dates by the chosen mode, and a candidate becomes
 * an item to create or to skip with its reason. `tomadas` keeps the dates already created, to
 * settle clashes between origins. Only after that are long runs of work counted, since a count
 * needs the full set of created days.
 */
import { type Dia, diaDaSemana, ehDiaIso, somarDias, somarMeses, ultimoDiaDoMes } from '@/data/calendario/dias'
import { DIAS_DA_SEMANA, diaBr, mesBr } from '@/data/calendario/textos'
import { compararTexto } from '@/data/texto/basico'
import { diasAjustadosValidos } from '../jornada/escala'
import { periodoNaData } from '../jornada/escalaZerada'
import type { DiaAjustado, Jornada, PeriodoZerado } from '../tipos'
import { trabalhaPeloPadrao } from './diasAjustados'

const MODOS_DE_REPETIR = ['semanas', 'dia-do-mes', 'posicao-no-mes'] as const
export type ModoDeRepetir = (typeof MODOS_DE_REPETIR)[number]

export const MAXIMO_DE_SEMANAS = 8
export const MAXIMO_DE_MESES = 12
const MAXIMO_DE_DIAS = 120
/**
 * Turns are counted from the origin day. A year holds 52 weekly ones, so 60 leaves some room.
 */
const MAXIMO_DE_VOLTAS = 60
const DIAS_SEGUIDOS_DA_LEI = 6
/**
 * Cap on each side of a day, so a count goes no higher than 13 + 1 + 13 = 27.
 */
const ALCANCE_DA_CONTAGEM = 13

interface Candidata {
  /** Vazia quando o mês não tem o dia. */
  data: Dia | ''
  porque?: string
}

function noMes(origem: Dia, modo: ModoDeRepetir, primeiro: Dia): Candidata {
  const mes = primeiro.slice(0, 7)
  const numero = Number(origem.slice(8))
  const daSemana = diaDaSemana(origem)
  const posicao = Math.ceil(numero / 7)
  // Days to add to the 1st. For a day 15 on a Tuesday, `posicao` is ceil(15 / 7) = 3; in a month
  // that starts on a Friday, the first Tuesday is 4 days on, plus 14 gives 18, which is day 19.
  const depois = modo === 'dia-do-mes' ? numero - 1 : ((daSemana - diaDaSemana(primeiro) + 7) % 7) + (posicao - 1) * 7
  const data = somarDias(primeiro, depois)
  // Day 31 in a month of 30 adds 30 and lands on the next month's 1st, so it becomes a candidate
  // without a date, with the reason.
  if (data <= ultimoDiaDoMes(mes)) return { data }
  const nome = DIAS_DA_SEMANA[daSemana]!
  const oQue = modo === 'dia-do-mes' ? `dia ${numero}` : `${posicao}${nome.endsWith('a') ? 'ª' : 'º'} ${nome}`
  return { data: '', porque: `${mesBr(mes)} não tem ${oQue}.` }
}

const deUmAte = (n: number) => Array.from({ length: n }, (_, i) => i + 1)

export function datasDaRepeticao(origem: Dia, modo: ModoDeRepetir, semanas: number, ate: Dia): Candidata[] {
  // Monthly modes step from the 1st of the origin's month, because day 31 has no match in some
  // months. One month beyond the maximum lets an origin from last month still reach the limit,
  // which is counted from today.
  const candidatas =
    modo === 'semanas'
      ? deUmAte(MAXIMO_DE_VOLTAS).map(volta => ({ data: somarDias(origem, 7 * semanas * volta) }))
      : deUmAte(MAXIMO_DE_MESES + 1)
          .map(meses => somarMeses(`${origem.slice(0, 7)}-01`, meses))
          .filter(primeiro => primeiro <= ate)
          .map(primeiro => noMes(origem, modo, primeiro))
  return candidatas.filter(({ data }) => data <= ate)
}

/** Os que se repetem sem que a pessoa os marque: uma troca antiga não volta só porque se abriu a janela. */
export function trocadosAgora(dias: readonly DiaAjustado[], guardados: readonly DiaAjustado[] = []): DiaAjustado[] {
  const antes = new Map(guardados.map(({ data, trabalha }) => [data, trabalha]))
  // Passes a new day or one whose side flipped; one saved with the same side drops out.
  return dias.filter(({ data, trabalha }) => antes.get(data) !== trabalha)
}

export interface PedidoDeRepeticao {
  hoje: Dia
  origens: readonly DiaAjustado[]
  modo: ModoDeRepetir
  semanas?: number
  ate: Dia
  diasAjustados?: readonly DiaAjustado[]
  padrao: Jornada
  escalaZerada?: readonly PeriodoZerado[]
  saidaPrevista?: Dia | null
  /**
   * Only 'pular' skips holidays; otherwise the day is created and its notice names the holiday.
   */
  feriado?: 'pular' | 'manter'
  ausenciaNoDia?: (dia: Dia) => string | null
  feriadoNoDia?: (dia: Dia) => { nome: string; descansa: boolean } | null
  cuidadoNoDia?: (dia: Dia, trabalha: boolean) => string | null
}

export interface ItemDaRepeticao {
  data: Dia | ''
  deOnde: Dia
  trabalha: boolean
  estado: 'cria' | 'pula'
  motivo: string | null
  aviso: string | null
  /**
   * Null up to 6 days in a row, and also for skipped items and days off.
   */
  diasSeguidos: number | null
}

export interface PlanoDaRepeticao {
  erro: string | null
  itens: ItemDaRepeticao[]
  criados: number
  pulados: number
}

const intervaloDe = ({ modo, semanas }: PedidoDeRepeticao): number =>
  modo === 'semanas' ? Math.round(Number(semanas)) : 1

function recusaDoPedido(pedido: PedidoDeRepeticao): string | null {
  const { hoje, origens, modo, ate } = pedido
  if (!ehDiaIso(hoje)) return 'Não sei que dia é hoje.'
  if (!diasAjustadosValidos(origens).length) return 'Escolha pelo menos um dia trocado para repetir.'
  if (!MODOS_DE_REPETIR.includes(modo)) return 'Escolha como repetir.'
  const semanas = intervaloDe(pedido)
  // Written in the negative so that NaN, from a missing `semanas`, is refused too. The monthly
  // modes arrive here as 1.
  if (!(semanas >= 1 && semanas <= MAXIMO_DE_SEMANAS)) return `Escolha de 1 a ${MAXIMO_DE_SEMANAS} semanas.`
  if (!ehDiaIso(ate)) return 'Escolha até quando repetir.'
  if (ate <= hoje) return 'A data final já passou.'
  const limite = somarMeses(hoje, MAXIMO_DE_MESES)
  return ate > limite ? `Dá para repetir até ${diaBr(limite)} (${MAXIMO_DE_MESES} meses).` : null
}

const lado = (trabalha: boolean) => (trabalha ? 'trabalho' : 'folga')

/**
 * The first reason found wins, and the absent date comes first because the other tests need one.
 * `tomada` here means the opposite side, as the caller has already dropped repeats of the same
 * side.
 */
function porQuePula({ data, porque }: Candidata, trabalha: boolean, tomada: boolean, pedido: PedidoDeRepeticao) {
  const { hoje, saidaPrevista, escalaZerada, diasAjustados, padrao } = pedido
  if (!data) return porque ?? 'Esse dia não existe no mês.'
  if (data <= hoje) return 'Esse dia já passou.'
  if (tomada) return 'Outro dia desta repetição cai aqui, ao contrário.'
  if (saidaPrevista && data > saidaPrevista) return `A saída da pessoa está marcada para ${diaBr(saidaPrevista)}.`
  if (periodoNaData(escalaZerada, data)) return 'Escala zerada nesse dia.'
  const ausencia = pedido.ausenciaNoDia?.(data)
  if (ausencia) return `Está de ${ausencia} nesse dia.`
  const trocado = diasAjustadosValidos(diasAjustados).find(dia => dia.data === data)
  if (trocado?.trabalha === trabalha) return 'Já está trocado assim.'
  // A swap already made is not overwritten, even when the repetition asks for the opposite.
  if (trocado) return `Já está trocado como ${lado(trocado.trabalha)}: fica como está.`
  if (trabalhaPeloPadrao(padrao, data) === trabalha) return `Pela escala já é ${lado(trabalha)}.`
  const feriado = pedido.feriado === 'pular' && pedido.feriadoNoDia?.(data)
  return feriado ? `Feriado: ${feriado.nome}.` : null
}

function avisoDoDia(data: Dia, trabalha: boolean, { feriadoNoDia, cuidadoNoDia }: PedidoDeRepeticao): string | null {
  const feriado = feriadoNoDia?.(data)
  const doFeriado =
    feriado &&
    (trabalha && feriado.descansa
      ? `Feriado (${feriado.nome}): o descanso do feriado continua valendo; quem trabalhar sai como extra.`
      : `Feriado: ${feriado.nome}.`)
  return [doFeriado, cuidadoNoDia?.(data, trabalha)].filter(Boolean).join(' ') || null
}

const criado = ({ estado }: ItemDaRepeticao): boolean => estado === 'cria'

function marcarDiasSeguidos(itens: readonly ItemDaRepeticao[], pedido: PedidoDeRepeticao): ItemDaRepeticao[] {
  const trocas = new Map([...diasAjustadosValidos(pedido.diasAjustados), ...itens.filter(criado)].map(d => [d.data, d]))
  // A zeroed period or an absence beats a swap, and a swap beats the pattern.
  const trabalhado = (dia: Dia) =>
    !periodoNaData(pedido.escalaZerada, dia) &&
    !pedido.ausenciaNoDia?.(dia) &&
    (trocas.get(dia)?.trabalha ?? trabalhaPeloPadrao(pedido.padrao, dia))
  const vizinhos = (dia: Dia, passo: 1 | -1) => {
    let dias = 0
    while (dias < ALCANCE_DA_CONTAGEM && trabalhado(somarDias(dia, passo * (dias + 1)))) dias++
    return dias
  }
  return itens.map(item => {
    // With 3 worked days before and 3 after, 3 + 1 + 3 = 7 passes 6 and is marked; 2 + 1 + 3 = 6
    // is not.
    const seguidos = criado(item) && item.trabalha ? vizinhos(item.data, -1) + 1 + vizinhos(item.data, 1) : 0
    return seguidos > DIAS_SEGUIDOS_DA_LEI ? { ...item, diasSeguidos: seguidos } : item
  })
}

const recusado = (erro: string): PlanoDaRepeticao => ({ erro, itens: [], criados: 0, pulados: 0 })

export function planoDaRepeticao(pedido: PedidoDeRepeticao): PlanoDaRepeticao {
  const recusa = recusaDoPedido(pedido)
  if (recusa) return recusado(recusa)
  const tomadas = new Map<Dia, boolean>()
  const itens: ItemDaRepeticao[] = []
  // Sorted so that when two origins dispute a date, the earlier one has the first claim.
  const origens = diasAjustadosValidos(pedido.origens).sort((a, b) => compararTexto(a.data, b.data))
  for (const { data: deOnde, trabalha } of origens)
    for (const candidata of datasDaRepeticao(deOnde, pedido.modo, intervaloDe(pedido), pedido.ate)) {
      const { data } = candidata
      // A date already created on the same side leaves no second item, not even a skipped one.
      if (tomadas.get(data) === trabalha) continue
      const motivo = porQuePula(candidata, trabalha, tomadas.has(data), pedido)
      if (!motivo) tomadas.set(data, trabalha)
      const aviso = motivo ? null : avisoDoDia(data, trabalha, pedido)
      itens.push({ data, deOnde, trabalha, estado: motivo ? 'pula' : 'cria', motivo, aviso, diasSeguidos: null })
    }
  // Each created item has added its own date, so the map's size is also the number created.
  const criados = tomadas.size
  if (criados > MAXIMO_DE_DIAS)
    return recusado(`São ${criados} dias de uma vez — o limite é ${MAXIMO_DE_DIAS}. Escolha um prazo menor.`)
  // Items without a date go to the end; on the same date, the earlier origin comes first.
  itens.sort(
    (a, b) => Number(!a.data) - Number(!b.data) || compararTexto(a.data, b.data) || compararTexto(a.deOnde, b.deOnde),
  )
  return { erro: null, itens: marcarDiasSeguidos(itens, pedido), criados, pulados: itens.length - criados }
}
