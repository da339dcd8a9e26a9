import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { Funcionario } from '@/cadastro/tipos'
import type { PessoaDoPortal } from '@/sessao/tipos'

const emailDe = (ficha: Partial<Funcionario>): string => ficha.email?.trim().toLowerCase() ?? ''

/**
 * Pelo e-mail da ficha cria-se uma senha nova do portal, e mudam-no a ficha, uma planilha ou um pedido: quem já entra tem de o saber
 * pelo que tinha, ou outra pessoa leria os contracheques dela e responderia aos papéis em seu nome.
 */
export default gatilho<Funcionario>({
  colecao: 'funcionarios',
  quando: ({ antes, depois }) => !!antes && !!depois && !!emailDe(antes) && emailDe(antes) !== emailDe(depois),
  async executar({ ambiente, id, antes, em }, meios) {
    const { caminhoDoAcesso } = await import('../../acessos/servidor/acessoDaPessoa')
    const acesso = await meios.banco.ler<PessoaDoPortal>(caminhoDoAcesso(ambiente, id))
    if (!acesso?.ativo) return
    const { enviarAviso } = await import('@/comunicacao/avisar/servidor/enviarAviso')
    await enviarAviso(meios, {
      ambiente,
      aviso: 'pessoas.email-do-portal-mudou',
      chave: `email-do-portal/${id}/${+em}`,
      origem: { colecao: 'funcionarios', id },
      para: emailDe(antes!),
      carta: {
        assunto: 'Portal do Colaborador: o seu e-mail mudou',
        texto: [
          'A empresa tirou este e-mail da sua ficha. Se você esquecer a senha do Portal do Colaborador, o código já não vem para aqui.',
          'Se você não pediu esta mudança, fale já com o RH.',
        ].join('\n\n'),
      },
    })
  },
})
