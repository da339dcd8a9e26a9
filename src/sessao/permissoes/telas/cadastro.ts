import { DP, EQUIPE, FOLHA, OPERACAO } from '../conjuntos'
import type { DefinicaoDeTela } from './definicao'

export const telasCadastro: readonly DefinicaoDeTela[] = [
  { key: 'funcionarios', label: 'Colaboradores', secao: 'pessoas', roles: FOLHA, colecoes: ['funcionarios'] },
  { key: 'importacao', label: 'Importar colaboradores', secao: 'pessoas', roles: DP, colecoes: ['funcionarios'] },
  { key: 'prazos-dp', label: 'Prazos do DP', secao: 'pessoas', roles: DP, colecoes: ['ocorrencias_detalhe'] },
  { key: 'regularidade-pf', label: 'Regularidade na Polícia Federal', secao: 'pessoas', roles: OPERACAO },
  { key: 'clientes', label: 'Clientes', secao: 'comercial', roles: EQUIPE, colecoes: ['clientes'] },
  { key: 'empresas', label: 'Empresas do Grupo', secao: 'administracao', roles: FOLHA, colecoes: ['empresas'] },
  { key: 'organizacao', label: 'Cargos, Setores & Grupos', secao: 'administracao', roles: DP },
]
