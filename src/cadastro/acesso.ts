import type { TabelaDeAcesso } from '../../nuvem/comum/acesso'
import { compararValores } from '../../nuvem/comum/consulta'
import { type Ator, atorPode, leituraDe } from '../shell/permissoes/ator'
import { leColecaoInteira } from '../shell/permissoes/dados'

const deQuemMantem = (colecao: string): TabelaDeAcesso<Ator>[string] => ({
  ...leituraDe(colecao),
  escreve: quem => leColecaoInteira(colecao, quem),
})

const CONTA_BANCARIA = ['banco', 'agencia', 'conta', 'tipoConta']

export const acesso: TabelaDeAcesso<Ator> = {
  funcionarios: {
    ...leituraDe('funcionarios'),
    // A ficha nova pode trazer a conta; trocar a de quem já recebe por ela é outro direito.
    escreve: (quem, { antes, depois }) =>
      leColecaoInteira('funcionarios', quem) &&
      (!antes ||
        !depois ||
        atorPode(quem, 'fichaBanco') ||
        CONTA_BANCARIA.every(campo => compararValores(antes[campo], depois[campo]) === 0)),
    soServidor: ['rescisaoId', 'transferenciaId'],
    indices: [['cpf'], ['nome'], ['empresaId'], ['postoId']],
  },
  empresas: { ...deQuemMantem('empresas'), indices: [['cnpj']] },
  clientes: { ...deQuemMantem('clientes'), indices: [['cnpj'], ['nome']] },
}
