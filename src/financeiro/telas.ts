import { lazy } from 'react'
import { type Salas, tela } from '@/shell/inicio/salas'

export const sala: Partial<Salas> = {
  telas: {
    'despesa-campo': tela(() => import('./reembolsar/DespesaCampoPage'), 'DespesaCampoPage'),
    'lancamentos-excluidos': tela(() => import('./lixeira/LancamentosExcluidosPage'), 'LancamentosExcluidosPage'),
    aprovacoes: tela(() => import('./aprovar/caixa/AprovacoesPage'), 'AprovacoesPage'),
    alcadas: tela(() => import('./aprovar/politica/AlcadasPage'), 'AlcadasPage'),
    'aprovacoes-historico': tela(
      () => import('./aprovar/historico/HistoricoAprovacoesPage'),
      'HistoricoAprovacoesPage',
    ),
    'contas-bancarias': tela(() => import('./contas/ContasBancariasPage'), 'ContasBancariasPage'),
    mutuos: tela(() => import('./entreEmpresas/MutuoEntreEmpresasPage'), 'MutuoEntreEmpresasPage'),
  },
  pecas: { contadorDaConciliacao: lazy(() => import('./conciliacao/ContadorDaConciliacao')) },
}
