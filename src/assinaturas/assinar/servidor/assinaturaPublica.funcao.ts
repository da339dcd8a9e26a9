/*
 * Gives whoever opens a document's link one public entry for the link's actions. The body brings
 * the org, the token and the requested action; quemAbriu resolves the link first, and then the
 * dispatcher runs the matching action module.
 */
import { type Acao, despachante, pedidoDeAcao } from '@nuvem/servidor/funcoes/acao'
import { funcaoPublica, quemTemLink } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import type { AcoesDoLink } from '../../contratos'
import { TAMANHO_MAXIMO_DO_ANEXO } from '../../envelope/provas'
import { FINALIDADE_DA_ASSINATURA } from '../../servidor/caminhos'
import type { QuemAssina, RegraDaAcao } from './acaoDoLink'
import { quemAbriu, quemConfirmou } from './quemChegou'

/**
 * Vite expands import.meta.glob while building, so the pattern has to stay a literal string.
 */
const despachar = despachante({
  arquivos: import.meta.glob<{ default: Acao & RegraDaAcao }>(
    '/src/assinaturas/{assinar,certificado}/servidor/acoes/*.acao.ts',
  ),
  desconhecida: () => 'Esta página é de uma versão antiga. Abra o link de novo.',
  incompleto: 'O pedido veio incompleto. Abra o link de novo.',
  // An action marked antesDoCodigo receives the person who merely opened the link. For the others
  // quemConfirmou must accept the session first, so leaving the mark out is the stricter choice
  // for a new action.
  preparar: async ({ chegou, sessao }: { chegou: QuemAssina; sessao: string }, _, { antesDoCodigo }) =>
    antesDoCodigo ? chegou : quemConfirmou(chegou, sessao),
})

/** O maior anexo, escrito em Base64, e o resto do pedido. */
const CORPO_MAXIMO = Math.ceil((TAMANHO_MAXIMO_DO_ANEXO * 4) / 3) + 16_384

/** Tudo o que faz quem abre o link de um documento, sem conta no sistema. */
export default funcaoPublica({
  corpoMaximo: CORPO_MAXIMO,
  quemManda: quemTemLink(FINALIDADE_DA_ASSINATURA),
  entrada: z.object({
    orgId: z.string().max(80),
    token: z.string().max(100),
    pedido: pedidoDeAcao.extend({ sessao: z.string().max(100).optional() }),
  }),
  async executar({ orgId, token, pedido }, contexto): Promise<AcoesDoLink[keyof AcoesDoLink]['responde']> {
    const chegou = await quemAbriu(contexto, { orgId, token })
    const resposta = await despachar(pedido, { chegou, sessao: pedido.sessao ?? '' })
    return resposta as AcoesDoLink[keyof AcoesDoLink]['responde']
  },
})
