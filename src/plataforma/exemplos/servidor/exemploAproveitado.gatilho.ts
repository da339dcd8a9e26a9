import type { Dados } from '@nuvem/comum/valores'
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { cnpjValido, cpfValido, limparDocumento } from '@/data/texto/documento'

interface Cadastro {
  demo?: boolean
  cnpj?: string
  cpf?: string
}

/** De cada cadastro, o que fica com ele: sem isto, a limpeza levaria o posto ou a lotação de quem é de verdade. */
const O_QUE_FICA: Readonly<Record<string, readonly [colecao: string, campo: string]>> = {
  clientes: ['postos', 'clienteId'],
  funcionarios: ['escalas', 'funcionarioId'],
}

const documentoDe = (cadastro: Cadastro | null): string => limparDocumento(cadastro?.cnpj || cadastro?.cpf)

/** Os exemplos têm documentos que não existem: quem ganhou um de verdade foi aproveitado, e deixa de ser exemplo. */
export default gatilho<Cadastro>({
  colecao: Object.keys(O_QUE_FICA),
  quando({ antes, depois }) {
    const documento = documentoDe(depois)
    return !!antes?.demo && documento !== documentoDe(antes) && (cnpjValido(documento) || cpfValido(documento))
  },
  async executar({ ambiente, colecao, id }, { banco }) {
    const [doCadastro, campo] = O_QUE_FICA[colecao]!
    await banco.transacao(async t => {
      const raiz = `orgs/${ambiente}`
      if (!(await t.ler(`${raiz}/${colecao}/${id}`))) return
      t.atualizar(`${raiz}/${colecao}/${id}`, { demo: false })
      for (const dele of await t.buscar<Dados>(`${raiz}/${doCadastro}`, { filtros: [[campo, '==', id]] }))
        if (dele.demo) t.atualizar(`${raiz}/${doCadastro}/${dele.id}`, { demo: false })
    })
  },
})
