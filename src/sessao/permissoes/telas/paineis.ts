import { DINHEIRO, EQUIPE, SO_ADMIN, TODOS_NO_SISTEMA } from '../conjuntos'
import type { DefinicaoDeTela } from './definicao'

export const telasPaineis: readonly DefinicaoDeTela[] = [
  { key: 'dashboard', label: 'Início', secao: 'inicio', roles: TODOS_NO_SISTEMA },
  { key: 'gestor-caixa', label: 'Minhas pendências', secao: 'inicio', roles: EQUIPE, todaEquipe: true },
  {
    key: 'bi-executivo',
    label: 'BI Executivo',
    secao: 'inicio',
    roles: DINHEIRO,
    colecoes: ['faturas'],
    somenteQuemLeDados: true,
  },
  { key: 'painel-tv', label: 'Painel TV', secao: 'inicio', roles: EQUIPE },
  { key: 'painel-inicial', label: 'Painel Inicial', secao: 'administracao', roles: SO_ADMIN },
  { key: 'layout-tv', label: 'Layout da TV', secao: 'administracao', roles: SO_ADMIN },
  {
    key: 'gestor-ia',
    label: 'Gestor com IA',
    secao: 'administracao',
    roles: SO_ADMIN,
    colecoes: ['gestor_conhecimento'],
    somenteQuemLeDados: true,
  },
]
