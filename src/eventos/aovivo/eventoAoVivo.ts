/*
 * Works out the live state of event nights, the agenda of the coming days and the stops cut short
 * on a route. The functions compute from their arguments, with the current instant and day passed
 * in, so the same input gives the same answer. In the live summary, estaAberta and jaComecou
 * choose the nights and alertasDaNoite turns their presences into alerts. Being inside is decided
 * in naCasa alone, which keeps the head count and the late-exit list in agreement.
 */
import { type Dia, somarDias } from '@/data/calendario/dias'
import { diaNoFuso, horaDoInstante, paraMs } from '@/data/calendario/fuso'
import { somaDe } from '@/data/empresa/somaDe'
import { custoPrevistoDoEvento, type PresencasPorEvento } from '../noite/contasDaNoite'
import { respostasDaEquipe } from '../noite/equipe'
import { fimPrevistoDoEvento, horaDaApresentacao, instanteDaHora } from '../noite/horasDaNoite'
import { valor } from '../noite/valores'
import { minutosDaParadaCurta } from '../rotas/naRua/andamento'
import type { Evento } from '../tipos'
import type { ExecucaoDaRota, PresencaDeEvento } from '../tiposDaNoite'

const MINUTO_MS = 60_000

/**
 * Someone is inside until there is either a check-out time or a justified exit; one of the two is
 * enough.
 */
const naCasa = ({ saidaEm, saidaJustificada }: PresencaDeEvento): boolean => !saidaEm && !saidaJustificada

/** A de ontem que ninguém encerrou também. */
export const estaAberta = ({ status, encerradoEm, data }: Evento, hoje: Dia): boolean =>
  status !== 'Cancelado' && status !== 'Encerrado' && !encerradoEm && data >= somarDias(hoje, -1) && data <= hoje

/**
 * An event whose presentation time yields no instant is taken to start at 18:00 on its own date.
 */
const jaComecou = (evento: Evento, agora: number): boolean =>
  agora >= (instanteDaHora(evento.data, horaDaApresentacao(evento)) ?? instanteDaHora(evento.data, '18:00')!)

/** As horas da noite em que alguém entrou ou saiu, na ordem em que passaram. */
export function checkinsPorHora(evento: Pick<Evento, 'id'>, presencas: readonly PresencaDeEvento[]) {
  // Keyed by hours since the epoch rather than by the clock, so 23h comes before 0h and the 22h of
  // two different nights stay apart.
  const horas = new Map<number, { rotulo: string; entradas: number; saidas: number }>()
  const contar = (instante: string | null, qual: 'entradas' | 'saidas') => {
    const ms = paraMs(instante)
    if (ms === null) return
    const indice = Math.floor(ms / (60 * MINUTO_MS))
    const hora = horas.get(indice) ?? { rotulo: `${Number(horaDoInstante(ms).slice(0, 2))}h`, entradas: 0, saidas: 0 }
    hora[qual]++
    horas.set(indice, hora)
  }
  for (const { eventoId, entradaEm, saidaEm } of presencas) {
    // The list may mix several events; the others are skipped here.
    if (eventoId !== evento.id) continue
    contar(entradaEm, 'entradas')
    contar(saidaEm, 'saidas')
  }
  // The Map keeps the order in which the presences came, so the hours are sorted by key before the
  // key is dropped.
  return [...horas].sort(([a], [b]) => a - b).map(([, hora]) => hora)
}

export type TipoDoAlertaAoVivo = 'faltando' | 'semSaida' | 'foraDaEscala'

export interface AlertaAoVivo {
  tipo: TipoDoAlertaAoVivo
  eventoId: string
  eventoNome: string
  detalhe: string
}

export const nomeDaNoite = ({ localNome, nome }: Pick<Evento, 'localNome' | 'nome'>): string =>
  [localNome, nome].filter(Boolean).join(' · ')

/** Quem ficou dentro depois do fim: a porta esqueceu a saída, ou a pessoa. */
export function semSaidaDepoisDoFim(
  evento: Evento,
  presencas: readonly PresencaDeEvento[],
  agora: number,
  minutos = 0,
): PresencaDeEvento[] {
  // No known end means nobody is late. The limit is inclusive: an end at 05:00 with 15 minutes of
  // tolerance starts to count at 05:15.
  const fim = fimPrevistoDoEvento(evento)
  return fim !== null && agora >= fim + minutos * MINUTO_MS ? presencas.filter(naCasa) : []
}

function alertasDaNoite(
  evento: Evento,
  presencas: readonly PresencaDeEvento[],
  agora: number,
  minutos?: number,
): AlertaAoVivo[] {
  // One presence record is enough to have come, even if the person has already left.
  const vieram = new Set(presencas.map(({ prestadorId }) => prestadorId))
  const faltam = (evento.escalados ?? []).filter(
    ({ prestadorId, confirmacao, substituidoPorNome }) =>
      confirmacao !== 'recusado' && !substituidoPorNome && !vieram.has(prestadorId),
  ).length
  const presos = semSaidaDepoisDoFim(evento, presencas, agora, minutos).length
  const deFora = presencas.filter(({ foraDaEscala }) => foraDaEscala).length
  const comum = { eventoId: evento.id, eventoNome: nomeDaNoite(evento) }
  // While anyone is still inside after the end, the late exits take over and the absences are
  // silenced. Counts of zero produce no alert.
  const possiveis: [TipoDoAlertaAoVivo, number, string][] = [
    ['faltando', presos ? 0 : faltam, `${faltam} da equipe ainda não chegou(aram)`],
    ['semSaida', presos, `${presos} sem check-out depois do fim`],
    ['foraDaEscala', deFora, `${deFora} entrou(aram) fora da escala`],
  ]
  return possiveis.flatMap(([tipo, quantos, detalhe]) => (quantos ? [{ ...comum, tipo, detalhe }] : []))
}

/** O que acontece agora nas noites que já começaram. */
export function resumoAoVivoDaNoite(
  eventos: readonly Evento[],
  presencas: PresencasPorEvento,
  agora: number,
  hoje: Dia,
  minutos?: number,
) {
  // An entry stamped later than agora does not count as inside yet.
  const dentroDe = ({ id }: Evento) =>
    (presencas.get(id) ?? []).filter(p => naCasa(p) && Date.parse(p.entradaEm) <= agora).length
  // A porta abre horas antes da apresentação: quem chegou cedo já está na casa.
  const emOperacao = eventos.filter(e => estaAberta(e, hoje) && (jaComecou(e, agora) || dentroDe(e) > 0))
  // The check-outs cover nights already closed too, and go by the day of the exit, so leaving at
  // 02:00 counts for the new day. The alerts skip nights that are open just because someone came
  // early, or the rest of the team would be reported absent before the start.
  return {
    emOperacao,
    dentroAgora: emOperacao.reduce((soma, evento) => soma + dentroDe(evento), 0),
    checkoutsHoje: eventos
      .filter(({ status }) => status !== 'Cancelado')
      .flatMap(({ id }) => presencas.get(id) ?? [])
      .filter(({ saidaEm }) => saidaEm && diaNoFuso(saidaEm) === hoje).length,
    alertas: emOperacao
      .filter(evento => jaComecou(evento, agora))
      .flatMap(evento => alertasDaNoite(evento, presencas.get(evento.id) ?? [], agora, minutos)),
  }
}

export interface DiaDaAgenda {
  data: Dia
  eventos: Evento[]
  escaladosTotal: number
  confirmadosTotal: number
  vagasTotal: number
  escaladosSemDiaria: number
  vagasSemTarifa: number
  receitaPrevistaCentavos: number
  custoPrevistoCentavos: number
}

/** Um dia por linha, de hoje em diante, com ou sem eventos. */
export function agendaDosProximosDias(
  eventos: readonly Evento[],
  _presencas: PresencasPorEvento,
  hoje: Dia,
  dias: number,
): DiaDaAgenda[] {
  return Array.from({ length: dias }, (_, i): DiaDaAgenda => {
    const data = somarDias(hoje, i)
    const doDia = eventos.filter(evento => evento.data === data && evento.status !== 'Cancelado')
    const vagas = doDia.flatMap(evento => evento.vagas ?? [])
    const respostas = doDia.map(respostasDaEquipe)
    const custos = doDia.map(custoPrevistoDoEvento)
    // The totals count positions, not rows: 2 at 20000 and 3 without a rate give vagasTotal 5,
    // vagasSemTarifa 3 and revenue 40000. A day without events keeps its row, with an empty list.
    return {
      data,
      eventos: doDia,
      escaladosTotal: somaDe(respostas, r => r.total),
      confirmadosTotal: somaDe(respostas, r => r.confirmados),
      vagasTotal: somaDe(vagas, v => valor(v.quantidade)),
      escaladosSemDiaria: somaDe(custos, c => c.escaladosSemDiaria),
      vagasSemTarifa: somaDe(vagas, v => (valor(v.cobradoCentavos) > 0 ? 0 : valor(v.quantidade))),
      receitaPrevistaCentavos: somaDe(vagas, v => valor(v.quantidade) * valor(v.cobradoCentavos)),
      custoPrevistoCentavos: somaDe(custos, c => c.total),
    }
  })
}

export interface ParadaCurta {
  localId: string
  minutos: number
  minimo: number
}

/** As paradas deixadas antes do combinado. */
export const paradasCurtas = ({ passagens }: ExecucaoDaRota, minimo: number | null | undefined): ParadaCurta[] =>
  passagens.flatMap(passagem => {
    // Null leaves the stop out. The `minimo!` relies on getting null whenever there is no minimum.
    const minutos = minutosDaParadaCurta(passagem, minimo)
    return minutos === null ? [] : [{ localId: passagem.localId, minutos, minimo: minimo! }]
  })
