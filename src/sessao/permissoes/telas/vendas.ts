/*
 * Declares the sales screens as plain data, all in the 'comercial' section and all for the
 * DINHEIRO role set. What varies is the collection each one names; 'comparar-escalas' names none,
 * so it has no collection to tie its access to.
 */
import { DINHEIRO } from '../conjuntos'
import type { DefinicaoDeTela } from './definicao'

export const telasVendas: readonly DefinicaoDeTela[] = [
  { key: 'vendas', rotulo: 'CRM & Vendas', secao: 'comercial', roles: DINHEIRO, colecoes: ['oportunidades'] },
  { key: 'propostas', rotulo: 'Propostas', secao: 'comercial', roles: DINHEIRO, colecoes: ['propostas'] },
  {
    key: 'central-propostas',
    rotulo: 'Central de propostas',
    secao: 'comercial',
    roles: DINHEIRO,
    colecoes: ['propostas_textos'],
  },
  {
    key: 'planilha-custo',
    rotulo: 'Planilha de custo',
    secao: 'comercial',
    roles: DINHEIRO,
    colecoes: ['planilhas_custo'],
  },
  { key: 'comparar-escalas', rotulo: 'Comparar escalas', secao: 'comercial', roles: DINHEIRO },
  { key: 'comissoes', rotulo: 'Comissões', secao: 'comercial', roles: DINHEIRO, colecoes: ['comissoes_regras'] },
]
