/*
 * Declares the shift screens, split between 'pessoas' for the schedules and 'operacoes' for posts
 * and extra shifts.
 */
import { EQUIPE, FOLHA, OPERACAO } from '../conjuntos'
import type { DefinicaoDeTela } from './definicao'

/**
 * The agenda and the reports both depend on 'turnos', while the schedule screen depends on
 * 'escalas', so a role may receive one set and not the other.
 */
export const telasEscalas: readonly DefinicaoDeTela[] = [
  { key: 'escalas', rotulo: 'Escalas & Turnos', secao: 'pessoas', roles: OPERACAO, colecoes: ['escalas'] },
  { key: 'agenda-escala', rotulo: 'Agenda da Escala', secao: 'pessoas', roles: OPERACAO, colecoes: ['turnos'] },
  { key: 'relatorios-escala', rotulo: 'Relatórios da escala', secao: 'pessoas', roles: OPERACAO, colecoes: ['turnos'] },
  { key: 'postos', rotulo: 'Postos de Serviço', secao: 'operacoes', roles: OPERACAO, colecoes: ['postos'] },
  { key: 'extras-a-pagar', rotulo: 'Extras a pagar', secao: 'operacoes', roles: EQUIPE, colecoes: ['extras'] },
  {
    key: 'valores-do-extra',
    rotulo: 'Valores do extra',
    secao: 'operacoes',
    roles: FOLHA,
    colecoes: ['extras_tabela'],
  },
]
