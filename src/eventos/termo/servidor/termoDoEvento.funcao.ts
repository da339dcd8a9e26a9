/*
 * Lets the venue or the company read and sign the term through a link, with the token as their
 * credential. The link is opened first under the attempt counter, then again inside the
 * transaction that does the work, so the decision rests on the same state that is written over.
 * Without `assinatura` the term is simply returned. With it, the drawing is stored, the event is
 * updated under the same `em`, and the reply joins the new signature to the term already in
 * memory.
 */
import { recusa, recusarSe } from '@nuvem/comum/erros'
import type { Transacao } from '@nuvem/servidor/banco'
import { funcaoPublica } from '@nuvem/servidor/funcoes/funcao'
import { linkInvalido } from '@nuvem/servidor/links'
import { resumoDe } from '@nuvem/servidor/segredos'
import { redeDe, Tentativas } from '@nuvem/servidor/tentativas'
import { z } from 'zod'
import { agoraEmISO } from '@/data/calendario/fuso'
import { lerNoite } from '../../noite/servidor/noiteNaMesa'
import { lerPresencas } from '../../noite/servidor/presencasDaNoite'
import type { Evento } from '../../tipos'
import { nomeCompleto } from '../assinaturaDaEmpresa'
import type { TermoDoEvento } from '../dadosDoTermo'
import { protocoloDeIntegridade } from '../protocoloDeIntegridade'
import { conferirOQueSeLeu, guardarDesenho, mesmoTexto, montarTermo, noiteFechada, oQueSeLeu } from './termoNaMesa'

const errosPorOrigem = new Tentativas(30, 10 * 60_000, 'resource-exhausted')

const entrada = z.object({
  orgId: z.string().max(128),
  eventoId: z.string().max(128),
  token: z.string().max(100),
  ponta: z.enum(['casa', 'empresa']),
  /** Sem ela, só se lê o termo. */
  assinatura: z
    .object({
      nome: z.string().trim().max(160),
      cargo: z.string().trim().max(160),
      rubrica: z.string(),
      visto: oQueSeLeu,
    })
    .optional(),
})

type Link = Omit<z.output<typeof entrada>, 'assinatura'>

/**
 * The event holds the hash of the company's token, so the one from the link is hashed before
 * comparing. Signing and annulling set that field to null, and from then on no token matches.
 */
const linkDaEmpresaVale = ({ assinaturaEmpresaTokenHash, assinaturaEmpresaTokenValidoAte }: Evento, token: string) =>
  mesmoTexto(resumoDe(token), assinaturaEmpresaTokenHash) &&
  Date.parse(assinaturaEmpresaTokenValidoAte ?? '') > Date.now()

/** O token errado, o trocado por uma anulação e o evento que não existe ouvem a mesma coisa. */
async function abrir(t: Transacao, { orgId, eventoId, token, ponta }: Link): Promise<Evento> {
  // Both ids become pieces of a database path, so only letters, digits, `_` and `-` go through:
  // "alfa/x" is turned down without a read.
  const legivel = [orgId, eventoId].every(parte => /^[\w-]+$/.test(parte))
  const evento = legivel ? await lerNoite(t, orgId, eventoId) : null
  // Holding the right token isn't enough: a night cancelled or reopened after the link was sent
  // stops opening too.
  const vale =
    !!evento &&
    (ponta === 'casa' ? mesmoTexto(token, evento.assinaturaToken) : linkDaEmpresaVale(evento, token)) &&
    noiteFechada(evento)
  if (!vale) throw linkInvalido()
  return evento
}

/** As páginas em que a casa e a empresa assinam pelo celular. */
export default funcaoPublica({
  entrada,
  // O desenho da assinatura.
  corpoMaximo: 256 * 1024,
  quemManda(passe, { banco }) {
    // "alfa/n/casa/abc" gives tenant, event, side and token. Any side other than "casa" is taken
    // as the company's, and `abrir` then checks the token against that side.
    const [orgId = '', eventoId = '', ponta, token = ''] = passe.split('/')
    return banco.transacao(t => abrir(t, { orgId, eventoId, ponta: ponta === 'casa' ? ponta : 'empresa', token }))
  },
  async executar(pedido, { banco, origem }): Promise<TermoDoEvento> {
    // The result is discarded; this pass exists so that a link that doesn't open counts against
    // the caller's network.
    await errosPorOrigem.seErrar(redeDe(origem), () => banco.transacao(t => abrir(t, pedido)))
    const { orgId, eventoId, ponta, assinatura } = pedido
    return banco.transacao(async t => {
      const evento = await abrir(t, pedido)
      const presencas = await lerPresencas(t, orgId, eventoId)
      const termo = await montarTermo(t, orgId, evento, presencas)
      const jaAssinou = ponta === 'casa' ? evento.assinaturaLocal : evento.assinaturaEmpresa
      if (!assinatura) {
        // Quem já assinou ainda pode buscar a sua via.
        return termo
      }
      // Both tests are needed: a signature made through the coordination fills `assinaturaLocal`
      // without touching `assinaturaTokenUsadoEm`.
      if (jaAssinou || (ponta === 'casa' && evento.assinaturaTokenUsadoEm)) throw recusa('Este termo já foi assinado.')
      const { nome, cargo, rubrica: rubricaDataUrl, visto } = assinatura
      // `termo` was built in this same transaction, so the hash and total compared are those of
      // the data about to be signed.
      conferirOQueSeLeu(visto, termo.hash, termo.resumo)
      recusarSe(!nomeCompleto(nome) && 'Escreva nome e sobrenome.')
      const em = agoraEmISO()
      guardarDesenho(t, orgId, evento, { ponta, em, rubricaDataUrl }, termo)
      const caminho = `orgs/${orgId}/eventos/${eventoId}` as const
      // Only the venue's signature closes the event's status and fixes the summary; the company's
      // branch changes neither.
      if (ponta === 'casa') {
        const hash = protocoloDeIntegridade(evento, presencas)
        const assinaturaLocal = { nome, cargo, documento: '', totalConferido: presencas.length, em, hash }
        t.atualizar(caminho, { assinaturaLocal, assinaturaTokenUsadoEm: em, status: 'Encerrado' })
        // Stores the accepted total, so a later price change doesn't alter what the venue agreed
        // to.
        t.atualizar(`orgs/${orgId}/eventos_valores/${eventoId}`, { assinaturaResumo: termo.resumo })
        return { ...termo, assinaturaLocal: { ...assinaturaLocal, rubricaDataUrl } }
      }
      const assinaturaEmpresa = { nome, ...(cargo && { cargo }), em, origem: 'link' as const }
      // O link serve uma vez: assinado, fica só a assinatura.
      t.atualizar(caminho, {
        assinaturaEmpresa,
        assinaturaEmpresaTokenHash: null,
        assinaturaEmpresaTokenValidoAte: null,
      })
      return { ...termo, assinaturaEmpresa: { ...assinaturaEmpresa, rubricaDataUrl } }
    })
  },
})
