/*
 * Chooses the words and the tone for the day view: the coverage lines of a posto and the situation
 * of each person. For a person, situacaoDela first settles refusals, leaves and impediments, then
 * prefers what the records prove (presencaProvada) and falls back on what the agenda knows
 * (presencaNaAgenda). situacaoDaLinha adds who is covering, when the place is in fact empty.
 * Everything is computed from the arguments, including the current time in agora, so the same
 * input gives the same text.
 */
import type { Dia } from '@/data/calendario/dias'
import { diaNoFuso, horaDoInstante } from '@/data/calendario/fuso'
import { pluralizar } from '@/data/texto/basico'
import type { Tom } from '@/data/ui/avisos/Selo'
import { postoDaBatida } from '../../batidas/turnosDeBatidas'
import { type Prova, provasDePresenca, QUEM_ACEITA, type RegistrosDePresenca } from '../../valendo/presenca'
import { type CelulaDoDia, deixaAVaga, type PessoaNaCelula } from '../celulas'
import type { LinhaDeCobertura } from '../efetivo'
import { entradaDoTurno } from '../entradaDoTurno'
import { inicioDoTurno, MS_POR_MINUTO, rotulosDaPresenca } from '../turno'

/**
 * With 3 expected, 2 present and vago 1, the line ends in "falta 1"; with 3 expected and 4
 * present, and a posto that has previstos, it ends in "1 acima do contrato".
 */
export function textoDaLinhaDeCobertura(
  { indice, previsto, real, vago }: LinhaDeCobertura,
  { conferirCargos }: Pick<CelulaDoDia, 'conferirCargos'>,
  postoTemPrevistos: boolean,
): string {
  // When titles and functions don't match, the count per function means nothing, so only the
  // contract's number is shown. Lines with a null indice are outside the contract and keep their
  // count.
  if (conferirCargos && indice !== null) return `o contrato pede ${previsto}`
  if (!previsto) {
    if (!postoTemPrevistos) return pluralizar(real, 'pessoa', 'pessoas')
    return `${real} · ${indice === null ? 'fora do previsto' : 'o contrato não pede neste dia'}`
  }
  const placar = `${real} para ${pluralizar(previsto, 'vaga', 'vagas')}`
  // vago is tested before the surplus and taken as given, not recomputed from previsto and real.
  if (vago) return `${placar} · ${vago === 1 ? 'falta' : 'faltam'} ${vago}`
  return real > previsto && postoTemPrevistos ? `${placar} · ${real - previsto} acima do contrato` : placar
}

interface TextoComTom {
  texto: string
  tom: Tom
  /** Passou da hora dela, e nada a mostra em posto nenhum. */
  naoVeio?: boolean
}

/**
 * What the agenda knows without looking at the records. fonte says where the presence should come
 * from and decides whether the hint about the time clock appears; a confirmed CLT still has fonte
 * 'ponto', because the mark in the agenda doesn't replace the punch.
 */
function presencaNaAgenda(
  { presenca, vinculo }: Pick<PessoaNaCelula, 'presenca' | 'vinculo'>,
  diaChegou: boolean,
  postoSemFonte: boolean,
): TextoComTom & { fonte: 'manual' | 'ponto' } {
  const freelancer = vinculo === 'freelancer'
  const peloPonto = (texto: string, tom: Tom = 'neutro') => ({ fonte: 'ponto' as const, texto, tom })
  if (presenca === 'confirmada')
    return freelancer
      ? { fonte: 'manual', texto: 'Presente', tom: 'ok' }
      : peloPonto('Marcado presente na Agenda · no ponto, só com ajuste', 'atencao')
  if (presenca === 'nao-apareceu') return { ...peloPonto(rotulosDaPresenca[presenca], 'grave'), naoVeio: true }
  if (presenca === 'chegou-atrasado') return peloPonto(rotulosDaPresenca[presenca], 'atencao')
  if (freelancer) return { fonte: 'manual', texto: 'Freelancer: marque a presença', tom: 'neutro' }
  if (!diaChegou) return peloPonto('Escalado · presença pelo ponto')
  return peloPonto(postoSemFonte ? 'Presença pelo ponto (celular ou ajuste)' : 'Presença pelo ponto')
}

export interface PontoDoDia {
  postoId: string
  data: Dia
  agora: number
  toleranciaMin: number
  /** Os da pessoa; nulos enquanto não chegam. */
  registros: RegistrosDePresenca | null
}

/** O freelancer de quem já se sabe que veio: ninguém tem de lhe marcar a presença. A batida que não diz o posto não lhe dá a diária. */
export const freelancerJaVeio = (
  { vinculo, horario, veioAfinal }: PessoaNaCelula,
  { postoId, data, registros }: PontoDoDia,
): boolean =>
  vinculo === 'freelancer' &&
  (!!veioAfinal ||
    provasDePresenca({ postoId, data, horario }, { batidas: registros?.batidas?.filter(postoDaBatida) }).some(
      ({ prova }) => prova === 'entrada',
    ))

/** Sem a entrada, o que diz cada uma das outras provas. */
function semAEntrada({ prova, ms }: Prova): TextoComTom {
  // The tone follows QUEM_ACEITA, so a kind of proof the agenda accepts only with a warning shows
  // as attention here without a second list to maintain.
  const tom = QUEM_ACEITA.agenda[prova] === 'avisa' ? 'atencao' : 'ok'
  if (prova === 'outra-batida') return { texto: 'Falta a batida da entrada', tom }
  if (prova === 'ronda') return { texto: `Começou uma ronda às ${horaDoInstante(ms)}`, tom }
  return { texto: 'Presença lançada sem batida', tom }
}

/** O que as provas dizem de quem devia entrar a esta hora; nulo, se quem o diz é a agenda. */
function presencaProvada(
  { horario, vinculo, presenca }: PessoaNaCelula,
  { postoId, data, agora, toleranciaMin, registros }: PontoDoDia,
): TextoComTom | null {
  const inicio = inicioDoTurno({ data, horario })
  const freelancer = vinculo === 'freelancer'
  // Null hands the answer back to the agenda: the start time can't be read, the records haven't
  // arrived yet, or a freelancer was already marked present. Without the registros test, a page
  // still loading would read "Sem batida".
  if (inicio === null || !registros || (freelancer && presenca === 'confirmada')) return null
  // The limit itself is on time: for 07:00 with 5 minutes, 07:05:00 passes and anything later is
  // late. An entry with no time counts as 0 below and so is not called late.
  const limite = inicio + toleranciaMin * MS_POR_MINUTO
  const [prova] = provasDePresenca({ postoId, data, horario }, registros)
  if (prova?.prova === 'entrada')
    return (prova.ms ?? 0) > limite
      ? { texto: `Atrasado · bateu às ${horaDoInstante(prova.ms)}`, tom: 'atencao' }
      : { texto: `Bateu às ${horaDoInstante(prova.ms)}`, tom: 'ok' }
  // O que se lançou do dia inteiro não diz em que posto: uma batida noutro, sim.
  if (prova && prova.ms !== null) return semAEntrada(prova)
  // Searched only after no timed proof turned up at this posto, so a punch elsewhere doesn't hide
  // one made here. For freelancers the search is skipped.
  const noutro = freelancer ? null : entradaDoTurno(inicio, registros.batidas ?? [])
  if (noutro !== null) return { texto: `Bateu noutro posto às ${horaDoInstante(noutro)}`, tom: 'grave' }
  // Before the day begins there is nothing to miss, and the agenda's own text serves better than
  // "Entra às".
  if (diaNoFuso(agora) < data) return null
  // Any proof left at this point has no time, meaning it was entered for the whole day. It comes
  // after the search in other postos, whose punch says more about where the person is.
  if (prova) return semAEntrada(prova)
  // A freelancer doesn't have to punch, and someone already confirmed has a text of their own, so
  // neither may fall into "Sem batida".
  if (freelancer || presenca === 'confirmada') return null
  return agora <= limite
    ? { texto: `Entra às ${horaDoInstante(inicio)}`, tom: 'neutro' }
    : { texto: 'Sem batida', tom: 'grave', naoVeio: true }
}

const VEM_DO_PONTO = 'A presença do CLT vem do ponto (relógio ou celular) — ninguém precisa marcar.'

type SituacaoDaLinha = TextoComTom & { dica?: string }
interface FaltaESinal {
  faltaPendente: boolean
  postoSemFonte: boolean
}

function situacaoDela(
  pessoa: PessoaNaCelula,
  ponto: PontoDoDia,
  { faltaPendente, postoSemFonte }: FaltaESinal,
): SituacaoDaLinha {
  // The order matters: a refused turno is described by the absence even if the person is also on
  // leave, and a pending approval comes before who announced it.
  if (pessoa.estado === 'recusado') {
    if (faltaPendente) return { texto: 'Falta lançada · aguardando aprovação', tom: 'atencao' }
    return {
      texto: `Falta ${pessoa.respondidoPelaCentral ? 'lançada pela central' : 'avisada pela pessoa'}`,
      tom: 'grave',
    }
  }
  if (pessoa.afastadaPor) return { texto: pessoa.afastadaPor, tom: 'atencao' }
  if (pessoa.impedidaPor) return { texto: pessoa.impedidaPor, tom: 'grave' }
  // Comes before the punch texts, so a freelancer with an entry at this posto reads "Presente" and
  // not the hour. A punch without a posto doesn't pass here and goes on to "Bateu às".
  if (freelancerJaVeio(pessoa, ponto)) return { texto: 'Presente', tom: 'ok' }
  const { fonte, ...presenca } = presencaNaAgenda(pessoa, ponto.data <= diaNoFuso(ponto.agora), postoSemFonte)
  // The proof replaces text and tone, but the hint depends on fonte alone and stays in both cases.
  return { ...(presencaProvada(pessoa, ponto) ?? presenca), ...(fonte === 'ponto' && { dica: VEM_DO_PONTO }) }
}

/**
 * The cover is named when the person left the vacancy or when the tone is 'grave' or 'neutro',
 * that is, with no sign of arrival. "Bateu às 07:02" has tone 'ok' and stays as it is, even with
 * cobertaPor filled in. Once covered, the line calms down to 'neutro', except while an absence
 * awaits approval, which keeps its tone because someone still has to act.
 */
export function situacaoDaLinha(pessoa: PessoaNaCelula, ponto: PontoDoDia, doDia: FaltaESinal): SituacaoDaLinha {
  const situacao = situacaoDela(pessoa, ponto, doDia)
  const { texto, tom } = situacao
  // Quem afinal veio não está coberto: são dois no mesmo lugar.
  const falta = deixaAVaga(pessoa) || tom === 'grave' || tom === 'neutro'
  if (!pessoa.cobertaPor || !falta) return situacao
  return {
    ...situacao,
    texto: `${texto} · Coberto por ${pessoa.cobertaPor}`,
    tom: doDia.faltaPendente ? tom : 'neutro',
  }
}
