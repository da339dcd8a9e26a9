/*
 * Ties the addresses and screen names of this area to their pages. Each entry hands `tela` a
 * function with a dynamic import, so a page's module is requested only when that function runs,
 * together with the name of the component to take from it. That name has to match an export of the
 * imported module, so renaming a page component means changing its entry too.
 */
import { type Salas, tela } from '@/shell/inicio/salas'

/**
 * Keys under `publicas` are URL patterns whose `:` parts are parameters; keys under `telas` are
 * plain screen names.
 */
export const sala: Partial<Salas> = {
  publicas: {
    '/minhas-faturas/:token': tela(() => import('./cobrar/portal/PortalFinanceiroPage'), 'PortalFinanceiroPage'),
    '/atesto/:orgId/:medicaoId/:token': tela(() => import('./medir/atesto/AtestoMedicaoPage'), 'AtestoMedicaoPage'),
  },
  telas: {
    faturas: tela(() => import('./cobrar/lista/FaturamentoPage'), 'FaturamentoPage'),
    'cobrancas-agrupadas': tela(() => import('./cobrar/agrupada/CobrancasAgrupadasPage'), 'CobrancasAgrupadasPage'),
    'portal-financeiro': tela(() => import('./cobrar/portal/FaturasDoClientePage'), 'FaturasDoClientePage'),
    contratos: tela(() => import('./contratos/ContratosPage'), 'ContratosPage'),
    'notas-fiscais': tela(() => import('./notas/NotasFiscaisPage'), 'NotasFiscaisPage'),
    medicoes: tela(() => import('./medir/tela/MedicaoPage'), 'MedicaoPage'),
    'configuracao-fiscal': tela(() => import('./fiscal/ConfiguracaoFiscalPage'), 'ConfiguracaoFiscalPage'),
    'fechamento-faturamento': tela(() => import('./fechamento/FechamentoDoMesPage'), 'FechamentoDoMesPage'),
    'creditos-retencao': tela(() => import('./creditos/CreditosPage'), 'CreditosPage'),
    'faturamento-painel': tela(() => import('./central/painel/PainelDoFaturamentoPage'), 'PainelDoFaturamentoPage'),
    'faturamento-a-faturar': tela(() => import('./central/aFaturar/AFaturarPage'), 'AFaturarPage'),
    'faturamento-faturas': tela(() => import('./central/lista/FaturasDaCentralPage'), 'FaturasDaCentralPage'),
  },
}
