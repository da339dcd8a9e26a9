/*
 * Defines the tabs of the Central and the panels stacked in each. The page draws its buttons in
 * this order, looks up the open tab by its key and renders the panels from top to bottom. Panels
 * are given as import functions, so they can load when their tab opens.
 */
import { type Tela, tela } from '@/shell/inicio/salas'
import type { ChaveDaAba } from './centralDoAmbiente'

export interface AbaDaCentral {
  aba: ChaveDaAba
  rotulo: string
  /** Um embaixo do outro. */
  paineis: Tela[]
}

/**
 * Shared by configuracao and contadores, the two tabs where a missing e-mail gets in the way of
 * inviting.
 */
const AVISO_SEM_EMAIL = tela(() => import('../convidar/AvisoSemEmail'), 'AvisoSemEmail')

/**
 * The first entry is also the fallback for an unknown tab in the URL, so reordering changes where
 * the page opens.
 */
export const abasDaCentral: readonly AbaDaCentral[] = [
  {
    aba: 'configuracao',
    rotulo: 'Ativação',
    paineis: [
      AVISO_SEM_EMAIL,
      tela(() => import('./ListaDaAtivacao'), 'ListaDaAtivacao'),
      tela(() => import('../publicar/aprovar/PainelDaAprovacaoDupla'), 'PainelDaAprovacaoDupla'),
      tela(() => import('./PainelLigarDesligar'), 'PainelLigarDesligar'),
    ],
  },
  {
    aba: 'contadores',
    rotulo: 'Contadores e permissões',
    paineis: [
      AVISO_SEM_EMAIL,
      tela(() => import('../convidar/ContadoresDoAmbiente'), 'ContadoresDoAmbiente'),
      tela(() => import('../consultar/LiberacaoDeSalarios'), 'LiberacaoDeSalarios'),
    ],
  },
  {
    aba: 'pedidos',
    rotulo: 'Pedidos e publicações',
    paineis: [
      tela(() => import('../publicar/aprovar/PublicacoesEsperando'), 'PublicacoesEsperando'),
      tela(() => import('../pedidos/ListaDePedidosDoAmbiente'), 'ListaDePedidosDoAmbiente'),
    ],
  },
  {
    aba: 'valores',
    rotulo: 'Valores publicados',
    paineis: [tela(() => import('../consultar/ValoresPublicados'), 'ValoresPublicados')],
  },
  { aba: 'agenda', rotulo: 'Agenda', paineis: [tela(() => import('../agenda/AgendaDoAmbiente'), 'AgendaDoAmbiente')] },
  { aba: 'campos', rotulo: 'O que trava', paineis: [tela(() => import('./PainelDoQueTrava'), 'PainelDoQueTrava')] },
  {
    aba: 'acessos',
    rotulo: 'Registro de acessos',
    paineis: [tela(() => import('../convidar/RegistroDeAcessos'), 'RegistroDeAcessos')],
  },
]
