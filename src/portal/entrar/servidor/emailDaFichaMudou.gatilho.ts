import type { Filtro } from '@nuvem/comum/consulta'
import { gatilho, type Meios } from '@nuvem/servidor/funcoes/funcao'
import type { Funcionario } from '@/cadastro/tipos'
import { repetirSePodeIrMaisTarde } from '@/comunicacao/avisar/servidor/podeIrMaisTarde'
import { lerEmails } from '@/data/texto/email'
import type { PessoaDoPortal } from '@/sessao/tipos'

/** O código não vai só ao primeiro que o campo tiver. */
const emailsDe = (ficha: Partial<Funcionario> | null): string => lerEmails(ficha?.email).emails.sort().join(' ')

/** A ficha com que a pessoa fica: a repetida some ao juntar-se a outra, e é pelo e-mail desta que a senha passa a criar-se. */
async function fichaQueFica({ banco }: Meios, ambiente: string, id: string, depois: Funcionario | null) {
  if (depois) return { ...depois, id }
  const filtros: Filtro[] = [['juntouFichas', 'array-contains', id]]
  return (await banco.buscar<Funcionario>(`orgs/${ambiente}/funcionarios`, { filtros }))[0]
}

/**
 * Pelo e-mail da ficha cria-se a senha do portal, e mudam-no a ficha, uma planilha, um pedido ou a junção de duas fichas: quem já
 * entra, ou foi convidado, tem de o saber pelo que tinha, ou outra pessoa leria os contracheques dela e responderia aos papéis em seu
 * nome.
 */
export default gatilho<Funcionario>({
  colecao: 'funcionarios',
  quando: ({ antes, depois }) => !!antes && !!emailsDe(antes) && emailsDe(antes) !== emailsDe(depois),
  async executar({ ambiente, id, antes, depois, em }, meios) {
    const ficha = await fichaQueFica(meios, ambiente, id, depois)
    if (!ficha || emailsDe(ficha) === emailsDe(antes)) return
    const { caminhoDoAcesso } = await import('../../acessos/servidor/acessoDaPessoa')
    const acesso = await meios.banco.ler<PessoaDoPortal>(caminhoDoAcesso(ambiente, ficha.id))
    if (!acesso || acesso.revogadoEm) return
    const { enviarAviso } = await import('@/comunicacao/avisar/servidor/enviarAviso')
    const desfecho = await enviarAviso(meios, {
      ambiente,
      aviso: 'pessoas.email-do-portal-mudou',
      chave: `email-do-portal/${id}/${+em}`,
      origem: { colecao: 'funcionarios', id: ficha.id },
      para: emailsDe(antes!),
      carta: {
        assunto: 'Portal do Colaborador: o seu e-mail mudou',
        texto: [
          'A empresa mudou o e-mail da sua ficha, que é para onde vai o código de criar a senha do Portal do Colaborador.',
          'Se você não pediu esta mudança, fale já com o RH.',
        ].join('\n\n'),
      },
    })
    if (!desfecho.ok) repetirSePodeIrMaisTarde(desfecho.motivo, em)
  },
})
