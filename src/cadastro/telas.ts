/*
 * Pairs each screen key of this area with a page's dynamic import and the page's name. Each import
 * sits inside an arrow function, so loading this map does not by itself load the pages.
 */
import { type Salas, tela } from '@/shell/inicio/salas'

export const sala: Partial<Salas> = {
  telas: {
    clientes: tela(() => import('./clientes/ClientesPage'), 'ClientesPage'),
    empresas: tela(() => import('./empresas/EmpresasPage'), 'EmpresasPage'),
    funcionarios: tela(() => import('./lista/FuncionariosPage'), 'FuncionariosPage'),
    importacao: tela(() => import('./importacao/ImportacaoPage'), 'ImportacaoPage'),
    organizacao: tela(() => import('./organizacao/OrganizacaoPage'), 'OrganizacaoPage'),
    'prazos-dp': tela(() => import('./prazos/PrazosDpPage'), 'PrazosDpPage'),
    'regularidade-pf': tela(() => import('./regularidade/RegularidadePfPage'), 'RegularidadePfPage'),
  },
}
