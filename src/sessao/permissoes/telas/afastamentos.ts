import { DP, FOLHA, OPERACAO } from '../conjuntos'
import type { DefinicaoDeTela } from './definicao'

export const telasAfastamentos: readonly DefinicaoDeTela[] = [
  { key: 'ferias', label: 'Férias', secao: 'rh', roles: DP, colecoes: ['ferias'] },
  { key: 'ocorrencias', label: 'Ausências', secao: 'rh', roles: OPERACAO, colecoes: ['ocorrencias'] },
  { key: 'atestados', label: 'Atestados', secao: 'rh', roles: DP, colecoes: ['ocorrencias_detalhe'] },
  { key: 'cadastros-saude', label: 'Cadastros de saúde', secao: 'rh', roles: OPERACAO, colecoes: ['cadastros_saude'] },
  { key: 'decimo-terceiro', label: '13º salário', secao: 'rh', roles: FOLHA, colecoes: ['decimos_fechados'] },
]
