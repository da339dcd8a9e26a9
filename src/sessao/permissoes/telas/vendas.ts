import { DINHEIRO } from '../conjuntos'
import type { DefinicaoDeTela } from './definicao'

export const telasVendas: readonly DefinicaoDeTela[] = [
  { key: 'vendas', label: 'CRM & Vendas', secao: 'comercial', roles: DINHEIRO, colecoes: ['oportunidades'] },
  { key: 'propostas', label: 'Propostas', secao: 'comercial', roles: DINHEIRO, colecoes: ['propostas'] },
  {
    key: 'central-propostas',
    label: 'Central de propostas',
    secao: 'comercial',
    roles: DINHEIRO,
    colecoes: ['propostas_textos'],
  },
  {
    key: 'planilha-custo',
    label: 'Planilha de custo',
    secao: 'comercial',
    roles: DINHEIRO,
    colecoes: ['planilhas_custo'],
  },
  { key: 'comparar-escalas', label: 'Comparar escalas', secao: 'comercial', roles: DINHEIRO },
  { key: 'comissoes', label: 'Comissões', secao: 'comercial', roles: DINHEIRO, colecoes: ['comissoes_regras'] },
]
