/*
 * Declares the start page, the dashboards and the screens that configure them.
 */
import { DINHEIRO, EQUIPE, SO_ADMIN, TODOS_NO_SISTEMA } from '../conjuntos'
import type { DefinicaoDeTela } from './definicao'

/**
 * The executive BI and the AI manager demand read access to their collection, so a grant alone
 * doesn't open them. Pending items carry todaEquipe and stay visible to EQUIPE whatever the
 * granted list says.
 */
export const telasPaineis: readonly DefinicaoDeTela[] = [
  { key: 'dashboard', rotulo: 'Início', secao: 'inicio', roles: TODOS_NO_SISTEMA },
  { key: 'gestor-caixa', rotulo: 'Minhas pendências', secao: 'inicio', roles: EQUIPE, todaEquipe: true },
  {
    key: 'bi-executivo',
    rotulo: 'BI Executivo',
    secao: 'inicio',
    roles: DINHEIRO,
    colecoes: ['faturas'],
    somenteQuemLeDados: true,
  },
  { key: 'painel-tv', rotulo: 'Painel TV', secao: 'inicio', roles: EQUIPE },
  { key: 'painel-inicial', rotulo: 'Painel Inicial', secao: 'administracao', roles: SO_ADMIN },
  { key: 'layout-tv', rotulo: 'Layout da TV', secao: 'administracao', roles: SO_ADMIN },
  {
    key: 'gestor-ia',
    rotulo: 'Gestor com IA',
    secao: 'administracao',
    roles: SO_ADMIN,
    colecoes: ['gestor_conhecimento'],
    somenteQuemLeDados: true,
  },
]
