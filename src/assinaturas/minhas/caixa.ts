/*
 * Turns the untyped answer of the server into a sorted inbox, and gives the screens the texts and
 * links that go with it. Each raw item passes through a reader that returns either a complete
 * document or null, and the nulls are counted instead of shown. The remaining functions work on
 * those clean values: deadline, progress, reaction to a failed fetch, and the checks a link must
 * pass before it is opened. Nothing here keeps state between calls.
 */
import { comoLista, comoMapa, type DadosCrus } from '@nuvem/comum/valores'
import { diasEntre } from '@/data/calendario/dias'
import { diaNoFuso, paraMs } from '@/data/calendario/fuso'
import { diaBr, diaEMes } from '@/data/calendario/textos'
import { compararTexto } from '@/data/texto/basico'
import { lerFalha } from '@/sessao/erros/falha'
import type { DocumentoPendente, DocumentoRespondido } from '../contratos'
import { codigoNormalizado, linkDaVerificacao, ROTULOS_DA_RESPOSTA, ROTULOS_DA_SITUACAO } from '../envelope/situacao'
import type { ModoDoEnvelope, RespostaDoSignatario, SituacaoDoEnvelope } from '../tipos'

/**
 * Its keys are also the list of modes that ehModo accepts, so a new mode needs a label here to be
 * recognised.
 */
export const ROTULOS_DO_PEDIDO: Readonly<Record<ModoDoEnvelope, string>> = {
  assinatura: 'Para assinar',
  ciencia: 'Para ciência',
  espelho: 'Espelho de ponto',
}

const SEM_NOME = 'Documento'

/**
 * Anything but a string becomes ''. Runs of whitespace, line breaks included, shrink to one space
 * before the cut at the maximum length.
 */
const texto = (valor: unknown, maximo: number): string =>
  typeof valor === 'string' ? valor.replace(/\s+/g, ' ').trim().slice(0, maximo) : ''

/**
 * hasOwn looks at own keys only; with "in", a value such as "toString" would pass as a mode.
 */
const ehModo = (modo: unknown): modo is ModoDoEnvelope =>
  typeof modo === 'string' && Object.hasOwn(ROTULOS_DO_PEDIDO, modo)

const ehResposta = (resposta: unknown): resposta is RespostaDoSignatario =>
  typeof resposta === 'string' && Object.hasOwn(ROTULOS_DA_RESPOSTA, resposta)

const ehSituacao = (situacao: unknown): situacao is SituacaoDoEnvelope =>
  typeof situacao === 'string' && Object.hasOwn(ROTULOS_DA_SITUACAO, situacao)

function lerPendente({ envelopeId, titulo, remetente, enviadoEm, prazoEm, modo, link, noLote }: DadosCrus) {
  const id = texto(envelopeId, 80)
  // Without an id or a link there is nothing to open, so the item is dropped. Other fields have a
  // fallback. The link is only checked for being a string here; linkDeAssinaturaSeguro judges the
  // address.
  if (!id || typeof link !== 'string') return null
  return {
    envelopeId: id,
    titulo: texto(titulo, 200) || SEM_NOME,
    remetente: texto(remetente, 120),
    enviadoEm: texto(enviadoEm, 40) || null,
    prazoEm: texto(prazoEm, 40),
    modo: ehModo(modo) ? modo : 'assinatura',
    link,
    noLote: noLote === true,
  } satisfies DocumentoPendente
}

function lerRespondido({
  envelopeId,
  titulo,
  resposta,
  respondeuEm,
  codigoVerificacao,
  concluido,
  situacao,
}: DadosCrus) {
  const id = texto(envelopeId, 80)
  // An unknown answer discards the item, unlike an unknown situation, which is deduced from
  // "concluido" below.
  if (!id || !ehResposta(resposta)) return null
  return {
    envelopeId: id,
    titulo: texto(titulo, 200) || SEM_NOME,
    resposta,
    respondeuEm: texto(respondeuEm, 40),
    codigoVerificacao: texto(codigoVerificacao, 20),
    concluido: concluido === true,
    situacao: ehSituacao(situacao) ? situacao : concluido === true ? 'concluido' : 'em_curso',
  } satisfies DocumentoRespondido
}

export interface MinhaCaixa {
  pendentes: DocumentoPendente[]
  respondidos: DocumentoRespondido[]
  /** Quantos vieram incompletos, e não se mostram pela metade. */
  descartados: number
}

const naoNulo = <T>(item: T | null): item is T => item !== null

/** O que o servidor disse, ou o que dele se aproveita: uma página aberta há dias pode falar com um servidor novo. */
export function normalizarMinhasAssinaturas(resposta: unknown): MinhaCaixa {
  const veio = comoMapa(resposta)
  // Bad entries stay in these lists, so that their length minus the length of the read ones gives
  // the number discarded.
  const crus = {
    pendentes: comoLista(veio.pendentes).map(comoMapa),
    respondidos: comoLista(veio.respondidos).map(comoMapa),
  }
  const pendentes = crus.pendentes.map(lerPendente).filter(naoNulo)
  const respondidos = crus.respondidos.map(lerRespondido).filter(naoNulo)
  // A missing or unreadable deadline sorts last. Two of them subtract to 0, and the title then
  // decides.
  const prazo = ({ prazoEm }: DocumentoPendente) => paraMs(prazoEm) ?? Number.MAX_SAFE_INTEGER
  const quando = ({ respondeuEm }: DocumentoRespondido) => paraMs(respondeuEm) ?? 0
  return {
    pendentes: pendentes.sort((a, b) => prazo(a) - prazo(b) || compararTexto(a.titulo, b.titulo)),
    respondidos: respondidos.sort((a, b) => quando(b) - quando(a)),
    descartados: crus.pendentes.length + crus.respondidos.length - pendentes.length - respondidos.length,
  }
}

export interface TextoDoPrazo {
  texto: string
  tom: 'vencido' | 'urgente' | 'normal'
}

const DIAS_URGENTES = 3

export function textoDoPrazo(prazoEm: unknown, agora: unknown): TextoDoPrazo | null {
  const [prazo, instante] = [paraMs(prazoEm), paraMs(agora)]
  // No text at all when either instant can't be read; callers must handle null.
  if (prazo === null || instante === null) return null
  // Compares instants, not days: a deadline one minute ago is already "Venceu", even if its day is
  // today.
  if (prazo < instante) return { texto: `Venceu em ${diaBr(prazoEm)}`, tom: 'vencido' }
  // Counts calendar days in the time zone, not spans of 24 hours. A count that can't be made
  // becomes 0 and reads "Vence hoje".
  const dias = diasEntre(diaNoFuso(agora), diaNoFuso(prazoEm)) ?? 0
  if (dias <= 0) return { texto: 'Vence hoje', tom: 'urgente' }
  if (dias === 1) return { texto: 'Vence amanhã', tom: 'urgente' }
  return {
    texto: `Vence em ${dias} dias (${diaEMes(prazoEm)})`,
    tom: dias <= DIAS_URGENTES ? 'urgente' : 'normal',
  }
}

export interface ReacaoDaLista {
  tipo: 'sem-rede' | 'ainda-nao' | 'login' | 'mensagem'
  texto: string
}

const AINDA_NAO: ReacaoDaLista = {
  tipo: 'ainda-nao',
  texto:
    'A lista dos seus documentos ainda não está disponível. Se você recebeu um link por e-mail ou WhatsApp, ele continua funcionando. Tente de novo mais tarde.',
}

export function reacaoAoErroDaLista(erro: unknown, online: boolean): ReacaoDaLista {
  if (!online)
    return {
      tipo: 'sem-rede',
      texto: 'Sem conexão com a internet. Confira o sinal e toque em "Tentar de novo".',
    }
  const { codigo, frase } = lerFalha(erro)
  // A message that just repeats the code, or is a bare word like "unavailable", is no sentence to
  // show to a person.
  const semFrase = !frase || frase.toLowerCase() === codigo.toLowerCase() || /^[a-z-]+$/.test(frase)
  const naoAtendeu = ['internal', 'unavailable', 'deadline-exceeded'].includes(codigo)
  // "not-found" and "unimplemented" win even over a real sentence. "internal" and the other two
  // get here only without one; with one, the server's own words are shown.
  if (['not-found', 'unimplemented'].includes(codigo) || (semFrase && naoAtendeu)) return AINDA_NAO
  if (codigo === 'unauthenticated')
    return { tipo: 'login', texto: 'O seu acesso venceu. Saia e entre de novo para ver os seus documentos.' }
  return {
    tipo: 'mensagem',
    texto: semFrase
      ? `Não consegui buscar os seus documentos (${codigo || 'erro desconhecido'}). Tente de novo.`
      : frase,
  }
}

/** O endereço de assinar, se é mesmo um: com "https:", ou o desta própria página, que pode estar na rede da empresa. */
export function linkDeAssinaturaSeguro(link: string, daqui = location.origin): string | null {
  // Relative addresses stop here, before new URL could throw on them.
  if (!URL.canParse(link)) return null
  const { protocol, origin, username, password, pathname, href } = new URL(link)
  const seguro = (protocol === 'https:' || origin === daqui) && !username && !password
  // Exactly two segments must follow "/assinatura/", with an optional final slash. What comes back
  // is the parsed href, not the text received.
  return seguro && /^\/assinatura\/[^/]+\/[^/]+\/?$/.test(pathname) ? href : null
}

export const linkParaConferir = (codigo: string): string | null =>
  codigoNormalizado(codigo) ? linkDaVerificacao(codigo) : null

const SEM_CHEGAR_AO_FIM: ReadonlySet<SituacaoDoEnvelope> = new Set(['cancelado', 'recusado', 'expirado'])

/** Onde está um documento que a pessoa já respondeu. */
export function andamentoDoRespondido({ concluido, situacao }: Pick<DocumentoRespondido, 'concluido' | 'situacao'>) {
  // Must come before "concluido", which may be true for a cancelled, refused or expired document
  // too.
  if (SEM_CHEGAR_AO_FIM.has(situacao)) return { texto: ROTULOS_DA_SITUACAO[situacao].toLowerCase(), feito: false }
  return concluido ? { texto: 'concluído', feito: true } : { texto: 'aguardando as outras pessoas', feito: false }
}

/** O prazo no meio de uma frase. */
export const prazoNoMeio = (prazoEm: string, agora: unknown): string => {
  const { texto: prazo = '' } = textoDoPrazo(prazoEm, agora) ?? {}
  // "Vence hoje" becomes "vence hoje"; with no deadline the result is ''.
  return prazo && prazo.charAt(0).toLowerCase() + prazo.slice(1)
}
