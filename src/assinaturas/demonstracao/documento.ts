/*
 * Turns one short description of an example case into the records and PDF files a finished
 * envelope would have: the envelope itself, the entry for its verification code, its history and
 * the proofs of those who answered. The work runs in one direction: links are dated first, then
 * the provisional envelope is judged at the given instant, then the closing data is added, and the
 * events are derived last from the result. Hashes, sizes and stored files come from the same
 * bytes, so record and file agree. No clock is read here: the instant is passed in, and the same
 * case gives the same dates.
 */
import { createHash } from 'node:crypto'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { diaNoFuso, fimDoDiaNoFuso } from '@/data/calendario/fuso'
import { type DocumentoDeExemplo, documento } from '@/data/demonstracao/partes'
import { pdfDeExemplo } from '@/data/demonstracao/pdf'
import { QUEM_ENTRA } from '@/data/demonstracao/quemEntra'
import { textosDaAssinatura } from '../assinar/textos'
import {
  ALFABETO_DO_CODIGO,
  contaComoSignatario,
  entregaOSistema,
  quemEstaNaVez,
  ROTULOS_DA_RESPOSTA,
  situacaoAtual,
  TAMANHO_DO_CODIGO,
} from '../envelope/situacao'
import { pastaDoEnvelope } from '../servidor/caminhos'
import { comDerivados, type NovoEvento } from '../servidor/naMesa'
import type { ProvasDoSignatario } from '../servidor/provas'
import type { ArquivoFinal, DocumentoDoEnvelope, Envelope, EventoGuardado, Signatario } from '../tipos'

const UM_MINUTO = 60_000

const sha256 = (conteudo: string | Uint8Array) => createHash('sha256').update(conteudo).digest('hex')

/**
 * Negative minutes go back in time: 2026-06-15T12:00:00-03:00 with -4 gives
 * 2026-06-15T14:56:00.000Z. The result is in UTC with milliseconds whatever the input's zone, and
 * the text sorting further down depends on that uniform shape. An instant that can't be parsed
 * makes toISOString throw.
 */
export const depoisDe = (instante: string, minutos: number): string =>
  new Date(Date.parse(instante) + minutos * UM_MINUTO).toISOString()

/** De cada documento sempre o mesmo, e de cada ambiente outro: a página de verificação atende a todos. */
const codigoDe = (ambiente: string, id: string): string =>
  [...createHash('sha256').update(`${ambiente}/${id}`).digest()]
    .slice(0, TAMANHO_DO_CODIGO)
    .map(byte => ALFABETO_DO_CODIGO[byte % ALFABETO_DO_CODIGO.length])
    .join('')

/**
 * The omitted fields are worked out by documentosDoCaso, so a case can't contradict its own state.
 * Signers come back as a required list, and the creation instant is required because the links and
 * the default deadline are counted from it.
 */
export interface CasoDeExemplo extends Omit<Envelope, 'situacao' | 'documentos' | 'signatarios' | 'final'> {
  criadoEm: string
  signatarios: Signatario[]
  /**
   * Becomes the document's displayed name; the storage path doesn't use it.
   */
  arquivo: string
  /**
   * The text drawn in the original PDF and repeated at the top of the sealed one, so changing it
   * changes both hashes.
   */
  linhas: readonly string[]
  /** Todos responderam, e o PDF final ainda não saiu. */
  selando?: true
}

/**
 * The instant decides the state: the same case may be in progress at one and expired at a later
 * one.
 */
interface Quando {
  ambiente: string
  /** O instante em que os exemplos são vistos. */
  agora: string
}

type Evento = NovoEvento & { em: string }

/**
 * Shared by the signer events and the proofs, so both tell the same story about the connection.
 */
const REDE = { ip: '200.20.10.5', userAgent: 'Mozilla/5.0 (Linux; Android 14; K) Chrome/126.0 Mobile Safari/537.36' }

/**
 * The steps before an answer are counted back from it: an answer at 12:00 gives viewed at 11:56,
 * code sent at 11:57 and code confirmed at 11:58.
 */
function eventosDaPessoa(pessoa: Signatario): Evento[] {
  const { id: signatarioId, nome, enviadoEm, resposta, respondeuEm, motivo, canalDoLink, email } = pessoa
  const dela = { signatarioId, autor: { tipo: 'signatario', nome }, rede: REDE } as const
  // The code goes by email even when the link went by another channel, and provasDe records the
  // same channel.
  const porEmail = { canal: 'email', destino: email }
  // The date was set by comOsLinks. Without it no link event exists, and the history doesn't claim
  // a delivery that the signer's record lacks.
  const enviado: Evento[] = enviadoEm
    ? [{ tipo: 'link_gerado', em: enviadoEm, signatarioId, dados: { canal: canalDoLink, destino: email } }]
    : []
  // Both the answer and its instant are needed, since the remaining events are dated from that
  // instant.
  if (!resposta || !respondeuEm) return enviado
  return [
    ...enviado,
    { ...dela, tipo: 'visualizado', em: depoisDe(respondeuEm, -4) },
    { ...dela, tipo: 'codigo_enviado', em: depoisDe(respondeuEm, -3), dados: porEmail },
    { ...dela, tipo: 'codigo_confirmado', em: depoisDe(respondeuEm, -2), dados: porEmail },
    {
      ...dela,
      tipo: 'respondeu',
      em: respondeuEm,
      dados: { resposta, ...(motivo && { motivo }), paginasVistas: 1, segundos: 70 },
    },
  ]
}

/**
 * Reads the state and the last change from the envelope, so it must run after comDerivados has
 * filled them in. Each candidate is an event or false, and the false ones are dropped at the end.
 */
function eventosDe(envelope: Envelope): Evento[] {
  const { criadoEm = '', criadoPorNome: nome, signatarios = [], canceladoEm, concluidoEm, arquivadoEm } = envelope
  const autor = { tipo: 'usuario', nome } as const
  const fim = envelope.mudouEm!
  const eventos: (Evento | false)[] = [
    { tipo: 'criado', em: criadoEm, autor, dados: { signatarios: signatarios.map(({ id, nome }) => ({ id, nome })) } },
    ...signatarios.flatMap(eventosDaPessoa),
    !!concluidoEm && { tipo: 'concluido', em: concluidoEm },
    envelope.situacao === 'recusado' && { tipo: 'recusado', em: fim },
    envelope.situacao === 'expirado' && { tipo: 'expirado', em: envelope.prazoEm! },
    !!canceladoEm && { tipo: 'cancelado', em: canceladoEm, autor, dados: { motivo: envelope.motivoDoCancelamento } },
    !!arquivadoEm && { tipo: 'arquivado', em: arquivadoEm, autor },
    !!envelope.lixeira && {
      tipo: 'excluido',
      em: envelope.lixeira.em,
      autor,
      dados: { motivo: envelope.lixeira.motivo },
    },
  ]
  // Text order equals time order while the instants share one ISO form and zone. The sort is
  // stable, so ties keep the order of the list above: a refusal answered at 12:00 stays before the
  // envelope's own refused event of 12:00.
  return eventos.filter(evento => evento !== false).sort((a, b) => a.em.localeCompare(b.em))
}

/**
 * Takes the wording from the signing texts instead of a copy, so the proofs follow any change made
 * there. Reading comes first, terms second.
 */
function textosAceitosPor(pessoa: Signatario): string[] {
  const { leitura, termos } = textosDaAssinatura('assinatura', pessoa)
  return [leitura, termos]
}

/**
 * Meant for someone who has answered: a case that gives an answer must also give its instant. A
 * refusal carries neither signature nor accepted texts. Pages and seconds repeat the numbers of
 * the answered event and must change together with it.
 */
const provasDe = (envelopeId: string, pessoa: Signatario, hash: string): ProvasDoSignatario & { id: string } => ({
  id: `${envelopeId}-${pessoa.id}`,
  envelopeId,
  signatarioId: pessoa.id,
  resposta: {
    em: pessoa.respondeuEm!,
    assinatura: pessoa.resposta === 'recusou' ? null : { tipo: 'digitada', nome: pessoa.nome },
    rubrica: null,
    textos: {},
    hashesVistos: [hash],
    cpfConferido: pessoa.fatores.includes('cpf'),
    codigo: { canal: 'email', destino: pessoa.email ?? '' },
    textosAceitos: pessoa.resposta === 'recusou' ? [] : textosAceitosPor(pessoa),
    paginasVistas: 1,
    segundos: 70,
    rede: REDE,
  },
})

/** Quando o link chegou a quem já teve a vez. */
function comOsLinks({ criadoEm, ordem, signatarios }: CasoDeExemplo): Signatario[] {
  // Judged on the signers as the case gives them, before any link date is added.
  const naVez = new Set(quemEstaNaVez({ ordem, signatarios }).map(({ id }) => id))
  return signatarios.map(pessoa => {
    // No link is dated when sending failed, when the channel isn't one the system delivers by, or
    // when the person doesn't count as a signer.
    const enviado = !pessoa.erroNoEnvio && entregaOSistema(pessoa.canalDoLink) && contaComoSignatario(pessoa)
    // An answer is enough on its own, since whoever has answered need no longer be among those
    // whose turn it is.
    return enviado && (pessoa.resposta || naVez.has(pessoa.id))
      ? { ...pessoa, enviadoEm: depoisDe(criadoEm, 1) }
      : pessoa
  })
}

/** Um documento inteiro, com os PDFs, a história, as provas e o código que a página de verificação recebe. */
export function documentosDoCaso(caso: CasoDeExemplo, { ambiente, agora }: Quando): DocumentoDeExemplo[] {
  // These three describe the example and are not envelope fields; taking them out here keeps them
  // from reaching the stored record through the spread of the rest.
  const { arquivo, linhas, selando, ...dados } = caso
  const { id, criadoEm, prazoDias = 15 } = caso
  const pasta = pastaDoEnvelope(ambiente, id)
  const signatarios = comOsLinks(caso)
  const codigoVerificacao = codigoDe(ambiente, id)

  // Generated once: size, hash and stored file all come from these bytes.
  const original = pdfDeExemplo(linhas)
  const doEnvelope: DocumentoDoEnvelope = {
    id: 'd1',
    nome: arquivo,
    caminho: `${pasta}/d1.pdf`,
    paginas: 1,
    bytes: original.length,
    hashOriginal: sha256(original),
  }
  // Signers without an answer vanish in the flatMap, and sorting puts the latest answer last.
  const respostas = signatarios.flatMap(({ respondeuEm }) => respondeuEm ?? []).sort()
  const ultima = respostas.at(-1) ?? criadoEm
  // A provisional envelope, in progress and without a final PDF, from which the real state is
  // judged. A deadline given by the case wins; otherwise it is the end of the day prazoDias after
  // creation, so one created on 1 June with the default 15 is due at the end of 16 June.
  const base = {
    ...dados,
    signatarios,
    codigoVerificacao,
    situacao: 'em_curso',
    documentos: [doEnvelope],
    criadoPorNome: QUEM_ENTRA.rh.nome,
    criadoPorUid: QUEM_ENTRA.rh.uid,
    prazoEm: caso.prazoEm ?? new Date(fimDoDiaNoFuso(somarDias(diaNoFuso(criadoEm), prazoDias))! + 999).toISOString(),
  } satisfies Envelope
  // With no final PDF in the base, a case whose answers are all in is judged to be sealing. It is
  // then taken on to concluded, unless the case asks to stay in that state.
  const terminou = !selando && situacaoAtual(base, agora) === 'selando'
  // The original text, a blank line and one line for each answer. It is built for every case but
  // stored only when the case has finished.
  const selado = pdfDeExemplo([
    ...linhas,
    '',
    ...signatarios.flatMap(({ nome, resposta }) => (resposta ? `${nome}: ${ROTULOS_DA_RESPOSTA[resposta]}` : [])),
  ])
  const final: ArquivoFinal = {
    caminho: `${pasta}/final.pdf`,
    hash: sha256(selado),
    bytes: selado.length,
    em: depoisDe(ultima, 1),
  }
  // When the case hasn't finished this is false, and spreading false adds no fields.
  const fechado = terminou && { final, concluidoEm: final.em }
  // The latest thing that happened. The last answer or, failing that, the creation is always in
  // the list, so it never ends up empty. Answered at 10:00, sealed at 10:01 and archived two days
  // later gives the archiving.
  const mudouEm = [ultima, caso.canceladoEm, caso.arquivadoEm, caso.lixeira?.em, terminou && final.em]
    .filter(instante => !!instante)
    .sort()
    .at(-1) as string
  const envelope = comDerivados({ ...base, ...fechado }, agora, mudouEm)
  // The sealing is dated from the last answer, the moment from which nothing else was awaited.
  if (envelope.situacao === 'selando') envelope.selagemPedidaEm = ultima

  // Must come after the envelope is complete. The length is saved in the envelope as its event
  // count and equals the highest seq written below.
  const eventos = eventosDe(envelope)
  const empresas = envelope.empresas ?? ['']
  const arquivos = [
    { caminho: doEnvelope.caminho, bytes: original },
    ...(terminou ? [{ caminho: final.caminho, bytes: selado }] : []),
  ]
  // In each history record the system is the default author and the spread event replaces it when
  // it has its own. Id and seq come after the spread, so an event can't override them; numbering
  // starts at 1 in time order.
  return [
    { ...documento('assinaturas', { ...envelope, eventos: eventos.length }), arquivo: arquivos },
    { colecao: '/codigos_de_assinatura', id: codigoVerificacao, dados: { ambiente, envelopeId: id } },
    ...eventos.map((evento, i) =>
      documento<EventoGuardado>('assinaturas_historico', {
        autor: { tipo: 'sistema' },
        ...evento,
        id: `${id}-${i + 1}`,
        seq: i + 1,
        envelopeId: id,
        empresas,
      }),
    ),
    ...signatarios
      .filter(({ resposta }) => resposta)
      .map(pessoa => documento('assinaturas_provas', provasDe(id, pessoa, doEnvelope.hashOriginal))),
  ]
}

/** No meio do expediente do dia. */
export const naHoraDoDia = (dia: Dia, hora: number, minuto = 0): string =>
  new Date(`${dia}T${String(hora).padStart(2, '0')}:${String(minuto).padStart(2, '0')}:00-03:00`).toISOString()
