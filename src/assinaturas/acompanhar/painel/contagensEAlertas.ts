/*
 * Turns the list of documents into the counts and the alerts of the panel, using only the clock
 * value it is given. Times are compared as ISO text in UTC, which sorts in time order, and a
 * missing time becomes an empty string that sorts before them all. Both exported functions skip
 * archived documents and take the situation from situacaoAtual. For alerts, each document yields
 * findings that alertasDoModulo labels, sorts and cuts to a limit.
 */
import { diaNoFuso } from '@/data/calendario/fuso'
import { emLista } from '@/data/texto/basico'
import {
  entregaOSistema,
  faltaResponder,
  nomeDe,
  quemEstaNaVez,
  ROTULOS_DA_RESPOSTA,
  situacaoAtual,
  tituloDo,
} from '../../envelope/situacao'
import type { Envelope, RespostaDoSignatario, Signatario } from '../../tipos'
import { comecoDoDia } from '../lista/filtrarEnvelopes'

const UM_MINUTO = 60_000
const UM_DIA = 86_400_000

/**
 * These are the answers that count as a refusal or disagreement, both in the monthly count and in
 * the alerts.
 */
const RESPOSTAS_NEGATIVAS: ReadonlySet<RespostaDoSignatario> = new Set([
  'recusou',
  'nao-concordo',
  'concordo-com-ressalvas',
])

const discordou = ({ resposta }: Signatario): boolean => !!resposta && RESPOSTAS_NEGATIVAS.has(resposta)

export interface ContagensDoPainel {
  aguardando: number
  concluidosNoMes: number
  recusasEDiscordancias: number
  vencendoEm3Dias: number
}

/** Os arquivados não contam. */
export function contagensDoPainel(envelopes: readonly Envelope[], agoraMs: number): ContagensDoPainel {
  const agora = new Date(agoraMs).toISOString()
  const daquiA3Dias = new Date(agoraMs + 3 * UM_DIA).toISOString()
  // The month is cut from the local day, not the UTC one: 2026-12-10 gives 2026-12, and the count
  // starts at the beginning of 2026-12-01.
  const inicioDoMes = comecoDoDia(`${diaNoFuso(agoraMs).slice(0, 7)}-01`)
  const contagens = { aguardando: 0, concluidosNoMes: 0, recusasEDiscordancias: 0, vencendoEm3Dias: 0 }
  for (const envelope of envelopes) {
    if (envelope.arquivadoEm) continue
    const { prazoEm = '', concluidoEm, signatarios = [] } = envelope
    const situacao = situacaoAtual(envelope, agora)
    if (situacao === 'em_curso') {
      contagens.aguardando++
      // Both ends count, so a deadline exactly three days away is included. A document without a
      // deadline has an empty string here and fails the first test.
      if (prazoEm >= agora && prazoEm <= daquiA3Dias) contagens.vencendoEm3Dias++
    }
    if (situacao === 'concluido' && (concluidoEm ?? '') >= inicioDoMes) contagens.concluidosNoMes++
    // some counts a document once, however many people disagreed. The same document can also be in
    // concluidosNoMes, as when a timesheet ends with reservations.
    if (signatarios.some(pessoa => discordou(pessoa) && (pessoa.respondeuEm ?? '') >= inicioDoMes))
      contagens.recusasEDiscordancias++
  }
  return contagens
}

export type TipoDeAlerta = 'falha-no-envio' | 'final-nao-saiu' | 'recusa' | 'espelho' | 'parado'

/**
 * envelopeId can repeat in a list, because one document may give several alerts.
 */
export interface AlertaDoModulo {
  tipo: TipoDeAlerta
  envelopeId: string
  titulo: string
  /** O instante a que o alerta se refere. */
  quando: string
  texto: string
}

/** O que pede ação primeiro vem antes. */
const PRIORIDADE: Readonly<Record<TipoDeAlerta, number>> = {
  'falha-no-envio': 0,
  'final-nao-saiu': 1,
  recusa: 2,
  espelho: 3,
  parado: 4,
}

const MAXIMO_DO_MOTIVO = 140

type Achado = Pick<AlertaDoModulo, 'tipo' | 'quando' | 'texto'>

const nomes = (pessoas: readonly Signatario[]): string => emLista(pessoas.map(nomeDe))

/**
 * Each limit is a moment in the past, so a time below it is older than that span.
 */
const limitesDosAlertas = (agoraMs: number) => {
  const ha = (ms: number) => new Date(agoraMs - ms).toISOString()
  return {
    agora: ha(0),
    ha10Min: ha(10 * UM_MINUTO),
    ha30Min: ha(30 * UM_MINUTO),
    ha7Dias: ha(7 * UM_DIA),
    ha30Dias: ha(30 * UM_DIA),
  }
}

type Limites = ReturnType<typeof limitesDosAlertas>

function doEmCurso(envelope: Envelope, { ha10Min, ha7Dias }: Limites): Achado[] {
  const { criadoEm: quando = '' } = envelope
  // Sending gets ten minutes before it counts as failed. A missing criadoEm is an empty string, so
  // it passes as old here and in the seven-day test.
  if (quando >= ha10Min) return []
  // Only people whose turn it is are checked, so in a sequential document the second person gives
  // no alert until the first has answered.
  const semLink = quemEstaNaVez(envelope).filter(
    ({ canalDoLink, enviadoEm }) => entregaOSistema(canalDoLink) && !enviadoEm,
  )
  const faltam = quando < ha7Dias ? faltaResponder(envelope) : []
  return [
    ...(semLink.length
      ? [
          {
            tipo: 'falha-no-envio',
            quando,
            texto: `${nomes(semLink)} — reenvie ou copie o link e mande você.`,
          } as const,
        ]
      : []),
    ...(faltam.length ? [{ tipo: 'parado', quando, texto: `Falta: ${nomes(faltam)}.` } as const] : []),
  ]
}

/**
 * Measures from the latest answer, since sealing can start only after it, and allows thirty
 * minutes before raising the alert.
 */
function daSelagem({ signatarios = [] }: Envelope, { ha30Min }: Limites): Achado[] {
  const quando = signatarios.reduce((maior, { respondeuEm = '' }) => (respondeuEm > maior ? respondeuEm : maior), '')
  if (quando >= ha30Min) return []
  const texto = 'Todos responderam, mas o PDF final ainda não foi gerado. Abra o documento e confira o histórico.'
  return [{ tipo: 'final-nao-saiu', quando, texto }]
}

function dasRespostas({ signatarios = [], modo }: Envelope, { ha30Dias }: Limites): Achado[] {
  return signatarios.flatMap((pessoa): Achado[] => {
    const { resposta, respondeuEm: quando = '', motivo = '' } = pessoa
    // An answer without a time is an empty string, older than the limit, and is dropped. The check
    // on resposta also narrows its type for the label lookup below.
    if (!resposta || !discordou(pessoa) || quando < ha30Dias) return []
    // The default covers only undefined, so the optional call is what handles null. Spaces go
    // before the cut, so they do not use up the 140 characters.
    const porque = motivo?.trim() ? ` — "${motivo.trim().slice(0, MAXIMO_DO_MOTIVO)}"` : ''
    if (modo === 'espelho')
      return [
        {
          tipo: 'espelho',
          quando,
          texto: `${nomeDe(pessoa)}: ${ROTULOS_DA_RESPOSTA[resposta].toLowerCase()}${porque}`,
        },
      ]
    // Outside a timesheet only an outright refusal gives an alert, although contagensDoPainel
    // counts the other negative answers too.
    return resposta === 'recusou' ? [{ tipo: 'recusa', quando, texto: `${nomeDe(pessoa)} recusou${porque}` }] : []
  })
}

/**
 * Answers are looked at in any situation, because a timesheet concluded with reservations still
 * deserves an alert.
 */
function alertasDe(envelope: Envelope, limites: Limites): Achado[] {
  const situacao = situacaoAtual(envelope, limites.agora)
  return [
    ...(situacao === 'em_curso' ? doEmCurso(envelope, limites) : []),
    ...(situacao === 'selando' ? daSelagem(envelope, limites) : []),
    ...dasRespostas(envelope, limites),
  ]
}

/** O que espera uma ação de quem enviou. Os arquivados ficam de fora. */
export function alertasDoModulo(envelopes: readonly Envelope[], agoraMs: number, limite = 30): AlertaDoModulo[] {
  // Computed once, so all documents are measured against the same instant.
  const limites = limitesDosAlertas(agoraMs)
  // Within one type the newest comes first. The cut follows the sort, so what falls off is the
  // least urgent. flatMap has built a new array by then, so sorting leaves the caller's list as it
  // was.
  return envelopes
    .filter(({ arquivadoEm }) => !arquivadoEm)
    .flatMap(envelope =>
      alertasDe(envelope, limites).map(achado => ({ ...achado, envelopeId: envelope.id, titulo: tituloDo(envelope) })),
    )
    .sort((a, b) => PRIORIDADE[a.tipo] - PRIORIDADE[b.tipo] || b.quando.localeCompare(a.quando))
    .slice(0, limite)
}
