import type { TabelaDeAcesso } from '../../nuvem/comum/acesso'
import { type Ator, leituraDe } from '../shell/permissoes/ator'
import { leColecaoInteira } from '../shell/permissoes/dados'

const deQuemMantem = (colecao: string): TabelaDeAcesso<Ator>[string] => ({
  ...leituraDe(colecao),
  escreve: quem => leColecaoInteira(colecao, quem),
})

export const acesso: TabelaDeAcesso<Ator> = {
  funcionarios: {
    ...deQuemMantem('funcionarios'),
    soServidor: ['rescisaoId', 'transferenciaId'],
    indices: [['cpf'], ['nome'], ['empresaId'], ['postoId']],
  },
  empresas: { ...deQuemMantem('empresas'), indices: [['cnpj']] },
  clientes: { ...deQuemMantem('clientes'), indices: [['cnpj'], ['nome']] },
}
