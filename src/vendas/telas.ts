/*
 * Ties the public proposal address and the sales screen keys to their pages through dynamic
 * imports, which load a page's module when it is needed. The second argument of tela must match
 * the name that module exports.
 */
import { type Salas, tela } from '@/shell/inicio/salas'

export const sala: Partial<Salas> = {
  publicas: {
    '/proposta/:orgId/:propostaId/:token': tela(() => import('./aceite/PropostaPublicaPage'), 'PropostaPublicaPage'),
  },
  telas: {
    'central-propostas': tela(() => import('./modelos/CentralPropostasPage'), 'CentralPropostasPage'),
    comissoes: tela(() => import('./comissoes/ComissoesPage'), 'ComissoesPage'),
    'comparar-escalas': tela(() => import('./comparar/CompararEscalasPage'), 'CompararEscalasPage'),
    'planilha-custo': tela(() => import('./planilhas/PlanilhaCustoPage'), 'PlanilhaCustoPage'),
    propostas: tela(() => import('./propostas/PropostasPage'), 'PropostasPage'),
    vendas: tela(() => import('./leads/VendasPage'), 'VendasPage'),
  },
}
