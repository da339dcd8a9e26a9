import { DINHEIRO } from '../conjuntos'
import type { DefinicaoDeTela } from './definicao'

export const telasRelatoriosFinanceiros: readonly DefinicaoDeTela[] = [
  {
    key: 'painel-financeiro',
    label: 'Painel Financeiro',
    secao: 'financeiro',
    roles: DINHEIRO,
    colecoes: ['despesas'],
    somenteQuemLeDados: true,
  },
  {
    key: 'tesouraria',
    label: 'Fluxo de caixa',
    secao: 'financeiro',
    roles: DINHEIRO,
    colecoes: ['despesas'],
    somenteQuemLeDados: true,
  },
  { key: 'dre', label: 'DRE', secao: 'financeiro', roles: DINHEIRO, colecoes: ['despesas'], somenteQuemLeDados: true },
  { key: 'dfc', label: 'DFC', secao: 'financeiro', roles: DINHEIRO, colecoes: ['despesas'], somenteQuemLeDados: true },
  {
    key: 'orcamento',
    label: 'Orçamento',
    secao: 'financeiro',
    roles: DINHEIRO,
    colecoes: ['orcamentos'],
    somenteQuemLeDados: true,
  },
  {
    key: 'plano-contas',
    label: 'Plano de contas e centros de custo',
    secao: 'financeiro',
    roles: DINHEIRO,
    colecoes: ['centros_custo'],
  },
  {
    key: 'relatorios-financeiros',
    label: 'Relatórios financeiros',
    secao: 'financeiro',
    roles: DINHEIRO,
    colecoes: ['despesas'],
    somenteQuemLeDados: true,
  },
  {
    key: 'relatorios',
    label: 'Central de Relatórios',
    secao: 'financeiro',
    roles: DINHEIRO,
    colecoes: ['faturas'],
    somenteQuemLeDados: true,
  },
  { key: 'alertas-financeiro', label: 'Alertas do Financeiro', secao: 'administracao', roles: DINHEIRO },
]
