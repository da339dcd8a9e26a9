/*
 * Carries out what the coordination can do with an event's term: read it, issue links, sign for
 * either side and annul a signature. `agirNoTermo` loads the night once, applies the shared
 * permission and status gates, and hands the result to one handler per `acao`. Handlers refuse
 * first and write last through `gravar`, inside the caller's transaction. A signature is split in
 * two: its data stays in the event and its drawing goes to a separate document, found again by the
 * same `em`.
 */
import { ErroDaNuvem, recusa, recusarSe } from '@nuvem/comum/erros'
import type { Transacao } from '@nuvem/servidor/banco'
import { resumoDe } from '@nuvem/servidor/segredos'
import { z } from 'zod'
import { type Ator, atorPode, temPapel } from '@/sessao/permissoes/ator'
import { veValores } from '@/sessao/permissoes/direitos'
import { gravarNoite, type NoiteNaMesa, porANoiteNaMesa } from '../../noite/servidor/noiteNaMesa'
import type { AssinaturaDaEmpresaNoTermo, Evento, EventosConfig } from '../../tipos'
import { nomeCompleto } from '../assinaturaDaEmpresa'
import { resumoDoTermo, type TermoDoEvento } from '../dadosDoTermo'
import { protocoloDeIntegridade } from '../protocoloDeIntegridade'
import { conferirOQueSeLeu, guardarDesenho, montarTermo, noiteFechada, oQueSeLeu, tokenNovo } from './termoNaMesa'

/**
 * 72 × 3,600,000 ms = 259,200,000 ms, three days counted from the `agora` of the request.
 */
const VALIDADE_DO_LINK_DA_EMPRESA_MS = 72 * 3_600_000
/**
 * Compared after the schema has trimmed the text, so spaces don't count: "  erro  " has 4
 * characters and is refused, while "feito" has 5 and passes.
 */
const MINIMO_DO_MOTIVO = 5

const texto = z.string().trim().max(160)
/**
 * Accepts any string at this point; a drawing that can't be opened is refused later, by
 * `guardarDesenho`.
 */
const rubrica = z.string()

/**
 * The texts arrive in the handlers already trimmed, so a name made of spaces is caught by a plain
 * emptiness test. In `assinarPelaCasa`, `visto` may be left out, and then there is nothing to
 * compare with the current term.
 */
export const pedidoDoTermo = z.discriminatedUnion('acao', [
  z.object({ acao: z.literal('ler') }),
  z.object({ acao: z.literal('linkDaCasa') }),
  z.object({
    acao: z.literal('assinarPelaCasa'),
    nome: texto,
    cargo: texto,
    documento: texto,
    rubrica,
    visto: oQueSeLeu.optional(),
  }),
  z.object({ acao: z.literal('assinarPelaEmpresa'), nome: texto, cargo: texto, rubrica }),
  z.object({ acao: z.literal('assinarComPadrao') }),
  z.object({ acao: z.literal('linkDaEmpresa') }),
  z.object({ acao: z.literal('anularDaCasa'), motivo: z.string().trim().max(500) }),
  z.object({ acao: z.literal('anularDaEmpresa'), motivo: z.string().trim().max(500) }),
])

export type PedidoDoTermo = z.output<typeof pedidoDoTermo>

export interface RespostaDoTermo {
  termo?: TermoDoEvento
  /** Até quando vale o link que se mandou a quem assina pela empresa; nulo sem nenhum. */
  linkEmpresaAte?: string | null
  /**
   * Plain token for building the link, filled in by the two link actions and by annulling the
   * venue's signature.
   */
  token?: string
  validoAte?: string
}

const FALTA_ENCERRAR = 'Encerre o evento antes — o termo só pode ser assinado com a noite fechada.'

/** O termo de uma noite na mesa de quem age nele. */
interface TermoNaMesa extends NoiteNaMesa {
  quem: string
}

/**
 * `assinarPelaEmpresa` adds `em` and `aplicadaPor` itself, and the drawing travels as a separate
 * argument because it isn't stored in the event.
 */
type Assinatura = Omit<AssinaturaDaEmpresaNoTermo, 'em' | 'aplicadaPor' | 'rubricaDataUrl'>
type Pedido<A extends PedidoDoTermo['acao']> = Extract<PedidoDoTermo, { acao: A }>

/**
 * The change is laid over the event as it was loaded, so a field missing from `mudanca` keeps its
 * value and clearing one takes an explicit null.
 */
const gravar = ({ t, ator, evento }: TermoNaMesa, mudanca: Partial<Evento>) =>
  gravarNoite(t, ator, evento, { ...evento, ...mudanca })

/** Depois que a casa assina, o que ela aceitou não muda mais. */
const resumoAceito = ({ evento, presencas }: TermoNaMesa) =>
  (evento.assinaturaLocal && evento.assinaturaResumo) || resumoDoTermo(evento, presencas)

/**
 * An actor without `veValores` gets a null summary in place of whatever `montarTermo` brought, so
 * money must not be added to the reply by another route.
 */
async function lerOTermo({ t, ator, evento, presencas, agora }: TermoNaMesa): Promise<RespostaDoTermo> {
  const termo = await montarTermo(t, ator.orgId, evento, presencas)
  // Antes do primeiro link ainda não há resumo guardado: mostra-se o de agora.
  const resumo = veValores(ator) ? (termo.resumo ?? resumoDoTermo(evento, presencas)) : null
  const { assinaturaEmpresa, assinaturaEmpresaTokenHash, assinaturaEmpresaTokenValidoAte: ate = null } = evento
  // The dates are compared as text, which follows the order of time as long as `agora` has the
  // same UTC ISO form that `toISOString` gives to the expiry.
  const linkVale = !assinaturaEmpresa && !!assinaturaEmpresaTokenHash && !!ate && ate > agora
  return { termo: { ...termo, resumo }, linkEmpresaAte: linkVale ? ate : null }
}

function linkDaCasa(mesa: TermoNaMesa): RespostaDoTermo {
  const { evento, agora } = mesa
  recusarSe(!noiteFechada(evento) && FALTA_ENCERRAR)
  // Asking again returns the token already stored, so a link sent earlier goes on working. What is
  // rewritten on each request is the summary, until the venue signs and `resumoAceito` holds it
  // still.
  const token = evento.assinaturaToken || tokenNovo()
  const criado = evento.assinaturaToken ? {} : { assinaturaToken: token, assinaturaTokenCriadoEm: agora }
  gravar(mesa, { ...criado, assinaturaResumo: resumoAceito(mesa) })
  return { token }
}

async function assinarPelaCasa(mesa: TermoNaMesa, pedido: Pedido<'assinarPelaCasa'>): Promise<RespostaDoTermo> {
  const { t, ator, evento, presencas, agora } = mesa
  recusarSe(!noiteFechada(evento) && FALTA_ENCERRAR)
  recusarSe(!!evento.assinaturaLocal && 'A casa já assinou este termo.')
  recusarSe(!pedido.nome && 'Escreva o nome de quem assina.')
  const { nome, cargo, documento } = pedido
  const hash = protocoloDeIntegridade(evento, presencas)
  const assinaturaResumo = resumoAceito(mesa)
  // Compares against the very `hash` and summary written below, so what is stored is what the
  // signer confirmed having read.
  conferirOQueSeLeu(pedido.visto, hash, assinaturaResumo)
  const desenho = { ponta: 'casa' as const, em: agora, rubricaDataUrl: pedido.rubrica }
  // The drawing is stored before the event changes, and an unreadable one throws here. It must
  // carry the same `agora` as `assinaturaLocal.em`, because `montarTermo` pairs the two by that
  // instant.
  guardarDesenho(t, ator.orgId, evento, desenho, await montarTermo(t, ator.orgId, evento, presencas))
  gravar(mesa, {
    status: 'Encerrado',
    assinaturaLocal: { nome, cargo, documento, totalConferido: presencas.length, em: agora, hash },
    assinaturaResumo,
  })
  return {}
}

async function assinarPelaEmpresa(
  mesa: TermoNaMesa,
  assinatura: Assinatura,
  rubricaDataUrl: string,
): Promise<RespostaDoTermo> {
  const { t, ator, evento, presencas, agora, quem } = mesa
  recusarSe(!noiteFechada(evento) && FALTA_ENCERRAR)
  recusarSe(!!evento.assinaturaEmpresa && 'A empresa já assinou este termo.')
  const desenho = { ponta: 'empresa' as const, em: agora, rubricaDataUrl }
  guardarDesenho(t, ator.orgId, evento, desenho, await montarTermo(t, ator.orgId, evento, presencas))
  // Clearing the hash and the expiry ends any company link still in circulation, whichever way the
  // company came to sign.
  gravar(mesa, {
    assinaturaEmpresa: { ...assinatura, em: agora, aplicadaPor: quem },
    assinaturaEmpresaTokenHash: null,
    assinaturaEmpresaTokenValidoAte: null,
  })
  return {}
}

async function assinarComPadrao(mesa: TermoNaMesa): Promise<RespostaDoTermo> {
  const cfg = await mesa.t.ler<EventosConfig>(`orgs/${mesa.ator.orgId}/config/eventos`)
  const padrao = cfg?.assinaturaEmpresa
  // A missing configuration, a missing default signature and one without a drawing all end in the
  // same refusal.
  if (!padrao?.rubricaDataUrl) throw recusa('A empresa ainda não guardou a assinatura-padrão.')
  const { nome, cargo, rubricaDataUrl } = padrao
  return assinarPelaEmpresa(mesa, { nome, ...(cargo && { cargo }), origem: 'padrao' }, rubricaDataUrl)
}

function linkDaEmpresa(mesa: TermoNaMesa): RespostaDoTermo {
  const { evento, agora } = mesa
  recusarSe(!noiteFechada(evento) && FALTA_ENCERRAR)
  recusarSe(!!evento.assinaturaEmpresa && 'A empresa já assinou este termo.')
  // Only the hash of the token is stored, so the plain text can't be shown again. Each request
  // therefore makes a new one, and the company link sent before stops matching.
  const token = tokenNovo()
  // With `agora` at 2026-10-21T08:00:00Z, the link lasts until 2026-10-24T08:00:00.000Z.
  const validoAte = new Date(Date.parse(agora) + VALIDADE_DO_LINK_DA_EMPRESA_MS).toISOString()
  gravar(mesa, { assinaturaEmpresaTokenHash: resumoDe(token), assinaturaEmpresaTokenValidoAte: validoAte })
  return { token, validoAte }
}

function anularDaCasa(mesa: TermoNaMesa, motivo: string): RespostaDoTermo {
  const { evento, agora, quem } = mesa
  const antiga = evento.assinaturaLocal
  if (!antiga) throw recusa('A casa ainda não assinou este termo.')
  recusarSe(motivo.length < MINIMO_DO_MOTIVO && 'Escreva o motivo da anulação.')
  const token = tokenNovo()
  const anulada = { assinatura: antiga, anuladaPor: quem, anuladaEm: agora, motivo }
  // The old signature moves to the end of the annulled list and a new token takes the place of the
  // old, which stops opening the page. `assinaturaTokenUsadoEm` has to return to null, or the new
  // link would be refused as already used.
  gravar(mesa, {
    assinaturasAnuladas: [...(evento.assinaturasAnuladas ?? []), anulada],
    assinaturaLocal: null,
    assinaturaToken: token,
    assinaturaTokenCriadoEm: agora,
    assinaturaTokenUsadoEm: null,
  })
  return { token }
}

function anularDaEmpresa(mesa: TermoNaMesa, motivo: string): RespostaDoTermo {
  const { ator, evento, agora, quem } = mesa
  // Having passed the `editar` gate isn't enough here: the company's signature also asks for the
  // Admin role, unlike the venue's.
  if (!temPapel(ator, 'Admin'))
    throw new ErroDaNuvem('permission-denied', 'Só um administrador anula a assinatura da empresa.')
  const antiga = evento.assinaturaEmpresa
  if (!antiga) throw recusa('A empresa ainda não assinou este termo.')
  recusarSe(motivo.length < MINIMO_DO_MOTIVO && 'Escreva o motivo da anulação.')
  // `ponta` marks this entry as the company's. Entries written by `anularDaCasa` carry no `ponta`,
  // and that is how the two kinds differ in the shared list.
  const anulada = { ponta: 'empresa' as const, assinatura: antiga, anuladaPor: quem, anuladaEm: agora, motivo }
  gravar(mesa, {
    assinaturasAnuladas: [...(evento.assinaturasAnuladas ?? []), anulada],
    assinaturaEmpresa: null,
    assinaturaEmpresaTokenHash: null,
    assinaturaEmpresaTokenValidoAte: null,
  })
  return {}
}

/** O que se faz com o termo de uma noite. A `origem` diz de onde a empresa assinou. */
export async function agirNoTermo(
  t: Transacao,
  ator: Ator,
  eventoId: string,
  pedido: PedidoDoTermo,
  origem: 'central' | 'tablet' = 'central',
): Promise<RespostaDoTermo> {
  // `||` also covers an empty name. The result is what gets recorded as `aplicadaPor` and
  // `anuladaPor`.
  const mesa = { ...(await porANoiteNaMesa(t, ator, eventoId)), quem: ator.nome || 'coordenação' }

  // Reading is answered before the gates below, so the term of a cancelled event can still be
  // read, and by someone who can't edit.
  if (pedido.acao === 'ler') return lerOTermo(mesa)
  if (!atorPode(ator, 'editar')) throw new ErroDaNuvem('permission-denied', 'Seu acesso não permite isto.')
  recusarSe(mesa.evento.status === 'Cancelado' && 'Este evento está CANCELADO, e não tem termo a assinar.')

  switch (pedido.acao) {
    case 'linkDaCasa':
      return linkDaCasa(mesa)
    case 'assinarPelaCasa':
      return assinarPelaCasa(mesa, pedido)
    case 'assinarPelaEmpresa': {
      const { nome, cargo, rubrica } = pedido
      // This test belongs to the typed name; the default signature reaches `assinarPelaEmpresa` by
      // another path and doesn't pass through it.
      recusarSe(!nomeCompleto(nome) && 'Escreva nome e sobrenome.')
      return assinarPelaEmpresa(mesa, { nome, ...(cargo && { cargo }), origem }, rubrica)
    }
    case 'assinarComPadrao':
      return assinarComPadrao(mesa)
    case 'linkDaEmpresa':
      return linkDaEmpresa(mesa)
    case 'anularDaCasa':
      return anularDaCasa(mesa, pedido.motivo)
    case 'anularDaEmpresa':
      return anularDaEmpresa(mesa, pedido.motivo)
  }
}
