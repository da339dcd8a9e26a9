/*
 * Works out who is asking, in two steps. quemAbriu resolves the link and adds the caller's network
 * data; quemConfirmou takes that result, asks which contact the session was confirmed for, and
 * adds the channel and contact as the codigo.
 */
import { ErroDaNuvem } from '@nuvem/comum/erros'
import type { ContextoPublico } from '@nuvem/servidor/funcoes/funcao'
import { nomeDe } from '../../envelope/situacao'
import { destinoDoSignatario } from '../../servidor/caminhos'
import { abrirLink } from '../../servidor/links'
import { contatoPor } from '../../servidor/mandarCodigo'
import { CONFIRMACAO_VENCIDA } from '../reacaoAoErro'
import type { QuemAssina, QuemConfirmou } from './acaoDoLink'

export const MINUTOS_DA_SESSAO = 60

const sessaoVencida = () => new ErroDaNuvem('unauthenticated', CONFIRMACAO_VENCIDA, { motivo: 'SESSAO' })

/** Quem abriu o link; ainda não provou quem é. */
export async function quemAbriu(
  contexto: ContextoPublico,
  link: { orgId: string; token: string },
): Promise<QuemAssina> {
  const aberto = await abrirLink(contexto, link)
  const { origem: ip, navegador: userAgent } = contexto
  return {
    ...aberto,
    contexto,
    rede: { ip, ...(userAgent && { userAgent }) },
    autor: { tipo: 'signatario', nome: nomeDe(aberto.signatario) },
  }
}

/** A sessão só vale com o link dela, e para o contato que a pessoa ainda tem. */
export async function quemConfirmou(quem: QuemAssina, sessao: string): Promise<QuemConfirmou> {
  const { contexto, ambiente, envelope, signatario } = quem
  const contato = await contexto.codigos
    .sessao(destinoDoSignatario(ambiente, envelope.id, signatario.id), sessao)
    .catch(erro => {
      // Just permission-denied is turned into an expired session; any other error goes up
      // unchanged.
      throw erro.code === 'permission-denied' ? sessaoVencida() : erro
    })
  // If the signer's email was replaced after the code was confirmed, no channel yields the
  // session's contact any more, and the person has to confirm again.
  const canal = signatario.canais.find(um => contatoPor(signatario, um) === contato)
  if (!canal) throw sessaoVencida()
  return { ...quem, codigo: { canal, contato } }
}
