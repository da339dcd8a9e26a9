import { lazy } from 'react'
import { type Salas, tela } from '@/shell/inicio/salas'

export const sala: Partial<Salas> = {
  telas: {
    'contas-bancarias': tela(() => import('./contas/ContasBancariasPage'), 'ContasBancariasPage'),
    mutuos: tela(() => import('./entreEmpresas/MutuoEntreEmpresasPage'), 'MutuoEntreEmpresasPage'),
  },
  pecas: { contadorDaConciliacao: lazy(() => import('./conciliacao/ContadorDaConciliacao')) },
}
