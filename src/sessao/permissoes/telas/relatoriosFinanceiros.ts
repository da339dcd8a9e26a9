/*
 * Declares the financial reports and their alerts screen as plain data, all for the DINHEIRO role
 * set. Entries differ mainly in the collection they name and in whether somenteQuemLeDados is set.
 */
import { DINHEIRO } from '../conjuntos'
import type { DefinicaoDeTela } from './definicao'

/**
 * Several reports name the same collection: 'dre', 'dfc' and 'tesouraria' all point at 'despesas',
 * so what is decided about that collection touches them together. 'plano-contas' names a
 * collection but leaves somenteQuemLeDados out, and 'alertas-financeiro' has neither.
 */
export const telasRelatoriosFinanceiros: readonly DefinicaoDeTela[] = [
  {
    key: 'painel-financeiro',
    rotulo: 'Painel Financeiro',
    secao: 'financeiro',
    roles: DINHEIRO,
    colecoes: ['despesas'],
    somenteQuemLeDados: true,
  },
  {
    key: 'tesouraria',
    rotulo: 'Fluxo de caixa',
    secao: 'financeiro',
    roles: DINHEIRO,
    colecoes: ['despesas'],
    somenteQuemLeDados: true,
  },
  { key: 'dre', rotulo: 'DRE', secao: 'financeiro', roles: DINHEIRO, colecoes: ['despesas'], somenteQuemLeDados: true },
  { key: 'dfc', rotulo: 'DFC', secao: 'financeiro', roles: DINHEIRO, colecoes: ['despesas'], somenteQuemLeDados: true },
  {
    key: 'orcamento',
    rotulo: 'Orçamento',
    secao: 'financeiro',
    roles: DINHEIRO,
    colecoes: ['orcamentos'],
    somenteQuemLeDados: true,
  },
  {
    key: 'plano-contas',
    rotulo: 'Plano de contas e centros de custo',
    secao: 'financeiro',
    roles: DINHEIRO,
    colecoes: ['centros_custo'],
  },
  {
    key: 'relatorios-financeiros',
    rotulo: 'Relatórios financeiros',
    secao: 'financeiro',
    roles: DINHEIRO,
    colecoes: ['despesas'],
    somenteQuemLeDados: true,
  },
  {
    key: 'relatorios',
    rotulo: 'Central de Relatórios',
    secao: 'financeiro',
    roles: DINHEIRO,
    colecoes: ['faturas'],
    somenteQuemLeDados: true,
  },
  { key: 'alertas-financeiro', rotulo: 'Alertas do Financeiro', secao: 'administracao', roles: DINHEIRO },
]
