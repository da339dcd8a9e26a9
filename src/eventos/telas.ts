/*
 * Maps the addresses, places and screen keys of the events area to the pages that answer them.
 * Each entry gives `tela` a function that imports a module and the name of the export to take from
 * it. Building the table therefore loads no page: a module is fetched only when its function is
 * called. The export name is written as text beside the path, so a renamed page component has to
 * be renamed here too; `PaginaDeAssinatura` shows why the name is needed, since two addresses take
 * different exports from it.
 */
import { type Salas, tela } from '@/shell/inicio/salas'

/**
 * Made once and placed under nine `eventos-campo` keys, which therefore hold the very same value.
 * The report and the night route share the prefix but open pages of their own.
 */
const appDeEventos = tela(() => import('./campo/EventosCampoPage'), 'EventosCampoPage')

/**
 * The keys of `publicas` are address patterns, and each carries `:orgId` and `:token`; changing
 * one stops links already handed out from matching. Those of `lugares` and `telas` are plain
 * names, to be kept equal to the ones used elsewhere.
 */
export const sala: Partial<Salas> = {
  publicas: {
    '/credencial/:orgId/:credencialId/:token': tela(
      () => import('./fornecedores/CredencialDeTerceiroPage'),
      'CredencialDeTerceiroPage',
    ),
    '/equipe-do-fornecedor/:orgId/:token': tela(
      () => import('./fornecedores/EquipeDoFornecedorPage'),
      'EquipeDoFornecedorPage',
    ),
    '/cadastro-prestador/:orgId/:token': tela(() => import('./convite/CadastroPrestadorPage'), 'CadastroPrestadorPage'),
    '/atualizar-cadastro/:orgId/:token': tela(() => import('./convite/AtualizarCadastroPage'), 'AtualizarCadastroPage'),
    '/confirmar/:orgId/:eventoId/:token': tela(() => import('./convite/ConfirmarConvitePage'), 'ConfirmarConvitePage'),
    '/termo/:orgId/:eventoId/:token': tela(() => import('./termo/PaginaDeAssinatura'), 'AssinarTermoPage'),
    '/termo-empresa/:orgId/:eventoId/:token': tela(() => import('./termo/PaginaDeAssinatura'), 'AssinarEmpresaPage'),
    '/fatura-evento/:orgId/:faturaId/:token': tela(() => import('./faturas/FaturaEventoPage'), 'FaturaEventoPage'),
    '/relatorio-noite/:orgId/:eventoId/:token': tela(
      () => import('./relatorio/RelatorioNoitePage'),
      'RelatorioNoitePage',
    ),
  },
  lugares: {
    relogioDeEventos: tela(() => import('./porta/EventoKioskPage'), 'EventoKioskPage'),
  },
  telas: {
    'eventos-fornecedores': tela(() => import('./fornecedores/FornecedoresEventoPage'), 'FornecedoresEventoPage'),
    'eventos-portaria': tela(() => import('./fornecedores/PortariaFornecedoresPage'), 'PortariaFornecedoresPage'),
    eventos: tela(() => import('./agenda/EventosPage'), 'EventosPage'),
    'eventos-locais': tela(() => import('./casas/EventosLocaisPage'), 'EventosLocaisPage'),
    'eventos-clientes': tela(() => import('./casas/EventosClientesPage'), 'EventosClientesPage'),
    'eventos-precos': tela(() => import('./precos/EventosPrecosPage'), 'EventosPrecosPage'),
    'eventos-rotas': tela(() => import('./rotas/EventosRotasPage'), 'EventosRotasPage'),
    prestadores: tela(() => import('./prestadores/PrestadoresPage'), 'PrestadoresPage'),
    'eventos-links': tela(() => import('./links/EventosLinksPage'), 'EventosLinksPage'),
    'eventos-mensagens': tela(() => import('./ajustes/EventosMensagensPage'), 'EventosMensagensPage'),
    'eventos-aparelhos': tela(() => import('./aparelhos/EventosAparelhosPage'), 'EventosAparelhosPage'),
    'eventos-aovivo': tela(() => import('./aovivo/EventosAoVivoPage'), 'EventosAoVivoPage'),
    'eventos-campo': appDeEventos,
    'eventos-campo-agenda': appDeEventos,
    'eventos-campo-bi': appDeEventos,
    'eventos-campo-criar': appDeEventos,
    'eventos-campo-escala': appDeEventos,
    'eventos-campo-ocorrencias': appDeEventos,
    'eventos-campo-ordem-chegada': appDeEventos,
    'eventos-campo-relatorio': tela(() => import('./relatorio/RelatoriosDaNoitePage'), 'RelatoriosDaNoitePage'),
    'eventos-campo-rosto': appDeEventos,
    'eventos-campo-rota': tela(() => import('./rotas/naRua/RotaDaNoitePage'), 'RotaDaNoitePage'),
    'eventos-campo-termo': appDeEventos,
    'eventos-checkin': tela(() => import('./checkin/EventoCheckinPage'), 'EventoCheckinPage'),
    'eventos-financeiro': tela(() => import('./financeiro/EventosFinanceiroPage'), 'EventosFinanceiroPage'),
  },
}
