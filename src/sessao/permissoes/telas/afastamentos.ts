/*
 * Declares the 'rh' screens for time off, health records and the 13th salary, with the roles that
 * open each one. Absences and medical certificates depend on different collections, so their data
 * readers are worked out separately.
 */
import { DP, FOLHA, OPERACAO } from '../conjuntos'
import type { DefinicaoDeTela } from './definicao'

export const telasAfastamentos: readonly DefinicaoDeTela[] = [
  { key: 'ferias', rotulo: 'Férias', secao: 'rh', roles: DP, colecoes: ['ferias'] },
  { key: 'ocorrencias', rotulo: 'Ausências', secao: 'rh', roles: OPERACAO, colecoes: ['ocorrencias'] },
  { key: 'atestados', rotulo: 'Atestados', secao: 'rh', roles: DP, colecoes: ['ocorrencias_detalhe'] },
  { key: 'cadastros-saude', rotulo: 'Cadastros de saúde', secao: 'rh', roles: OPERACAO, colecoes: ['cadastros_saude'] },
  { key: 'decimo-terceiro', rotulo: '13º salário', secao: 'rh', roles: FOLHA, colecoes: ['decimos_fechados'] },
]
