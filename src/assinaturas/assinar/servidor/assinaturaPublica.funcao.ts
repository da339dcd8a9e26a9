import { ErroDaNuvem } from '@nuvem/comum/erros'
import { funcaoPublica, quemTemLink } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import type { AcoesDoLink } from '../../contratos'
import { TAMANHO_MAXIMO_DO_ANEXO } from '../../envelope/provas'
import { FINALIDADE_DA_ASSINATURA } from '../../servidor/caminhos'
import type { AcaoDoLink } from './acaoDoLink'
import { quemAbriu, quemConfirmou } from './quemChegou'

const ACOES = new Map(
  Object.entries(import.meta.glob<AcaoDoLink>('/src/assinaturas/**/*.acaoDoLink.ts', { import: 'default' })).map(
    ([caminho, carregar]) => [caminho.replace(/^.*\/|\.acaoDoLink\.ts$/g, ''), carregar],
  ),
)

/** O maior anexo, escrito em Base64, e o resto do pedido. */
const CORPO_MAXIMO = Math.ceil((TAMANHO_MAXIMO_DO_ANEXO * 4) / 3) + 16_384

/** Tudo o que faz quem abre o link de um documento, sem conta no sistema. */
export default funcaoPublica({
  corpoMaximo: CORPO_MAXIMO,
  quemManda: quemTemLink(FINALIDADE_DA_ASSINATURA),
  entrada: z.object({
    orgId: z.string().max(80),
    token: z.string().max(100),
    pedido: z.looseObject({ acao: z.string().max(60), sessao: z.string().max(100).optional() }),
  }),
  async executar({ orgId, token, pedido }, contexto): Promise<AcoesDoLink[keyof AcoesDoLink]['responde']> {
    const { acao: nome, sessao = '', ...dados } = pedido
    const chegou = await quemAbriu(contexto, { orgId, token })
    const acao = await ACOES.get(nome)?.()
    if (!acao) throw new ErroDaNuvem('invalid-argument', 'Esta página é de uma versão antiga. Abra o link de novo.')
    const quem = acao.antesDoCodigo ? chegou : await quemConfirmou(chegou, sessao)
    const { data, error } = acao.entrada.safeParse(dados)
    if (error) throw new ErroDaNuvem('invalid-argument', 'O pedido veio incompleto. Abra o link de novo.')
    return (await acao.executar(data as never, quem as never)) as AcoesDoLink[keyof AcoesDoLink]['responde']
  },
})
