import { EQUIPE, FOLHA, OPERACAO } from '../conjuntos'
import type { DefinicaoDeTela } from './definicao'

export const telasEscalas: readonly DefinicaoDeTela[] = [
  { key: 'escalas', label: 'Escalas & Turnos', secao: 'pessoas', roles: OPERACAO, colecoes: ['escalas'] },
  { key: 'agenda-escala', label: 'Agenda da Escala', secao: 'pessoas', roles: OPERACAO, colecoes: ['turnos'] },
  { key: 'relatorios-escala', label: 'Relatórios da escala', secao: 'pessoas', roles: OPERACAO, colecoes: ['turnos'] },
  { key: 'postos', label: 'Postos de Serviço', secao: 'operacoes', roles: OPERACAO, colecoes: ['postos'] },
  { key: 'extras-a-pagar', label: 'Extras a pagar', secao: 'operacoes', roles: EQUIPE, colecoes: ['extras'] },
  { key: 'valores-do-extra', label: 'Valores do extra', secao: 'operacoes', roles: FOLHA, colecoes: ['extras_tabela'] },
]
