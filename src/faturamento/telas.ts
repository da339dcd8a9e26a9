import { type Salas, tela } from '@/shell/inicio/salas'

export const sala: Partial<Salas> = {
  telas: {
    'configuracao-fiscal': tela(() => import('./fiscal/ConfiguracaoFiscalPage'), 'ConfiguracaoFiscalPage'),
    'fechamento-faturamento': tela(() => import('./fechamento/FechamentoDoMesPage'), 'FechamentoDoMesPage'),
    'creditos-retencao': tela(() => import('./creditos/CreditosPage'), 'CreditosPage'),
    'faturamento-faturas': tela(() => import('./central/lista/FaturasDaCentralPage'), 'FaturasDaCentralPage'),
  },
}
