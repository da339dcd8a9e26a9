/*
 * Declares the registration screens, spread over the sections 'pessoas', 'comercial' and
 * 'administracao'.
 */
import { DP, EQUIPE, FOLHA, OPERACAO } from '../conjuntos'
import type { DefinicaoDeTela } from './definicao'

/**
 * The employee list and its import need the same collection but open for different role sets.
 * Entries without colecoes contribute nothing to the table of data readers.
 */
export const telasCadastro: readonly DefinicaoDeTela[] = [
  { key: 'funcionarios', rotulo: 'Colaboradores', secao: 'pessoas', roles: FOLHA, colecoes: ['funcionarios'] },
  { key: 'importacao', rotulo: 'Importar colaboradores', secao: 'pessoas', roles: DP, colecoes: ['funcionarios'] },
  { key: 'prazos-dp', rotulo: 'Prazos do DP', secao: 'pessoas', roles: DP, colecoes: ['ocorrencias_detalhe'] },
  { key: 'regularidade-pf', rotulo: 'Regularidade na Polícia Federal', secao: 'pessoas', roles: OPERACAO },
  { key: 'clientes', rotulo: 'Clientes', secao: 'comercial', roles: EQUIPE, colecoes: ['clientes'] },
  { key: 'empresas', rotulo: 'Empresas do Grupo', secao: 'administracao', roles: FOLHA, colecoes: ['empresas'] },
  { key: 'organizacao', rotulo: 'Cargos, Setores & Grupos', secao: 'administracao', roles: DP },
]
