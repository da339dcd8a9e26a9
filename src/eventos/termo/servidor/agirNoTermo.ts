import { ErroDaNuvem, recusa, recusarSe } from '@nuvem/comum/erros'
import type { Transacao } from '@nuvem/servidor/banco'
import { resumoDe } from '@nuvem/servidor/segredos'
import { z } from 'zod'
import { agoraEmISO } from '@/data/calendario/fuso'
import { ehImagemDeAssinatura } from '@/frota/regrasDeGravacao'
import { type Ator, atorPode, temPapel } from '@/sessao/permissoes/ator'
import { veValores } from '../../acesso'
import { gravarNoite, lerNoiteDaPessoa } from '../../noite/servidor/noiteNaMesa'
import { lerPresencas } from '../../noite/servidor/presencasDaNoite'
import type { AssinaturaDaEmpresaNoTermo, Evento, EventosConfig } from '../../tipos'
import { nomeCompleto } from '../assinaturaDaEmpresa'
import { resumoDoTermo, type TermoDoEvento } from '../dadosDoTermo'
import { protocoloDeIntegridade } from '../protocoloDeIntegridade'
import { conferirOQueSeLeu, guardarDesenho, montarTermo, noiteFechada, oQueSeLeu, tokenNovo } from './termoNaMesa'

const VALIDADE_DO_LINK_DA_EMPRESA_MS = 72 * 3_600_000
const MINIMO_DO_MOTIVO = 5

const texto = z.string().trim().max(160)
const rubrica = z.string().refine(ehImagemDeAssinatura, 'A assinatura não chegou inteira. Desenhe de novo.')

export const pedidoDoTermo = z.discriminatedUnion('acao', [
  z.object({ acao: z.literal('ler') }),
  z.object({ acao: z.literal('linkDaCasa') }),
  z.object({
    acao: z.literal('assinarPelaCasa'),
    nome: texto,
    cargo: texto,
    documento: texto,
    rubrica,
    visto: oQueSeLeu,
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
  token?: string
  validoAte?: string
}

const FALTA_ENCERRAR = 'Encerre o evento antes — o termo só pode ser assinado com a noite fechada.'

/** O que se faz com o termo de uma noite. A `origem` diz de onde a empresa assinou. */
export async function agirNoTermo(
  t: Transacao,
  ator: Ator,
  eventoId: string,
  pedido: PedidoDoTermo,
  origem: 'central' | 'tablet' = 'central',
): Promise<RespostaDoTermo> {
  const evento = await lerNoiteDaPessoa(t, ator, eventoId)
  const presencas = await lerPresencas(t, ator.orgId, eventoId)
  const agora = agoraEmISO()
  const quem = ator.nome || 'coordenação'

  if (pedido.acao === 'ler') {
    const termo = await montarTermo(t, ator.orgId, evento, presencas)
    // Antes do primeiro link ainda não há resumo guardado: mostra-se o de agora.
    const resumo = veValores(ator) ? (termo.resumo ?? resumoDoTermo(evento, presencas)) : null
    const { assinaturaEmpresa, assinaturaEmpresaTokenHash, assinaturaEmpresaTokenValidoAte: ate = null } = evento
    const linkVale = !assinaturaEmpresa && !!assinaturaEmpresaTokenHash && !!ate && ate > agora
    return { termo: { ...termo, resumo }, linkEmpresaAte: linkVale ? ate : null }
  }
  if (!atorPode(ator, 'editar')) throw new ErroDaNuvem('permission-denied', 'Seu acesso não permite isto.')
  recusarSe(evento.status === 'Cancelado' && 'Este evento está CANCELADO, e não tem termo a assinar.')

  const gravar = (mudanca: Partial<Evento>) => gravarNoite(t, ator, evento, { ...evento, ...mudanca })
  // Depois que a casa assina, o que ela aceitou não muda mais.
  const assinaturaResumo = (evento.assinaturaLocal && evento.assinaturaResumo) || resumoDoTermo(evento, presencas)
  const assinarPelaEmpresa = (
    assinatura: Omit<AssinaturaDaEmpresaNoTermo, 'em' | 'aplicadaPor' | 'rubricaDataUrl'>,
    desenho: string,
  ) => {
    recusarSe(!noiteFechada(evento) && FALTA_ENCERRAR)
    recusarSe(!!evento.assinaturaEmpresa && 'A empresa já assinou este termo.')
    guardarDesenho(t, ator.orgId, evento, 'empresa', agora, desenho)
    gravar({
      assinaturaEmpresa: { ...assinatura, em: agora, aplicadaPor: quem },
      assinaturaEmpresaTokenHash: null,
      assinaturaEmpresaTokenValidoAte: null,
    })
    return {}
  }

  switch (pedido.acao) {
    case 'linkDaCasa': {
      recusarSe(!noiteFechada(evento) && FALTA_ENCERRAR)
      const token = evento.assinaturaToken || tokenNovo()
      const criado = evento.assinaturaToken ? {} : { assinaturaToken: token, assinaturaTokenCriadoEm: agora }
      gravar({ ...criado, assinaturaResumo })
      return { token }
    }
    case 'assinarPelaCasa': {
      recusarSe(!noiteFechada(evento) && FALTA_ENCERRAR)
      recusarSe(!!evento.assinaturaLocal && 'A casa já assinou este termo.')
      recusarSe(!pedido.nome && 'Escreva o nome de quem assina.')
      const { nome, cargo, documento } = pedido
      const hash = protocoloDeIntegridade(evento, presencas)
      conferirOQueSeLeu(pedido.visto, hash, assinaturaResumo)
      guardarDesenho(t, ator.orgId, evento, 'casa', agora, pedido.rubrica)
      gravar({
        status: 'Encerrado',
        assinaturaLocal: { nome, cargo, documento, totalConferido: presencas.length, em: agora, hash },
        assinaturaResumo,
      })
      return {}
    }
    case 'assinarPelaEmpresa': {
      recusarSe(!nomeCompleto(pedido.nome) && 'Escreva nome e sobrenome.')
      const { nome, cargo } = pedido
      return assinarPelaEmpresa({ nome, ...(cargo && { cargo }), origem }, pedido.rubrica)
    }
    case 'assinarComPadrao': {
      const cfg = await t.ler<EventosConfig>(`orgs/${ator.orgId}/config/eventos`)
      const padrao = cfg?.assinaturaEmpresa
      if (!padrao?.rubricaDataUrl) throw recusa('A empresa ainda não guardou a assinatura-padrão.')
      const { nome, cargo, rubricaDataUrl } = padrao
      return assinarPelaEmpresa({ nome, ...(cargo && { cargo }), origem: 'padrao' }, rubricaDataUrl)
    }
    case 'linkDaEmpresa': {
      recusarSe(!noiteFechada(evento) && FALTA_ENCERRAR)
      recusarSe(!!evento.assinaturaEmpresa && 'A empresa já assinou este termo.')
      const token = tokenNovo()
      const validoAte = new Date(Date.parse(agora) + VALIDADE_DO_LINK_DA_EMPRESA_MS).toISOString()
      gravar({ assinaturaEmpresaTokenHash: resumoDe(token), assinaturaEmpresaTokenValidoAte: validoAte })
      return { token, validoAte }
    }
    case 'anularDaCasa': {
      const antiga = evento.assinaturaLocal
      if (!antiga) throw recusa('A casa ainda não assinou este termo.')
      recusarSe(pedido.motivo.length < MINIMO_DO_MOTIVO && 'Escreva o motivo da anulação.')
      const token = tokenNovo()
      const anulada = { assinatura: antiga, anuladaPor: quem, anuladaEm: agora, motivo: pedido.motivo }
      gravar({
        assinaturasAnuladas: [...(evento.assinaturasAnuladas ?? []), anulada],
        assinaturaLocal: null,
        assinaturaToken: token,
        assinaturaTokenCriadoEm: agora,
        assinaturaTokenUsadoEm: null,
      })
      return { token }
    }
    case 'anularDaEmpresa': {
      if (!temPapel(ator, 'Admin'))
        throw new ErroDaNuvem('permission-denied', 'Só um administrador anula a assinatura da empresa.')
      const antiga = evento.assinaturaEmpresa
      if (!antiga) throw recusa('A empresa ainda não assinou este termo.')
      recusarSe(pedido.motivo.length < MINIMO_DO_MOTIVO && 'Escreva o motivo da anulação.')
      const anulada = {
        ponta: 'empresa' as const,
        assinatura: antiga,
        anuladaPor: quem,
        anuladaEm: agora,
        motivo: pedido.motivo,
      }
      gravar({
        assinaturasAnuladas: [...(evento.assinaturasAnuladas ?? []), anulada],
        assinaturaEmpresa: null,
        assinaturaEmpresaTokenHash: null,
        assinaturaEmpresaTokenValidoAte: null,
      })
      return {}
    }
  }
}
