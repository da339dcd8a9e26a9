import { type Salas, tela } from './shell/inicio/salas'

/** Todas as salas da casa: chave da tela → o arquivo que a desenha. */
export const salas: Salas = {
  telas: {
    arquivos: tela(() => import('./data/arquivos/EspacoArquivosPage'), 'EspacoArquivosPage'),
    clientes: tela(() => import('./cadastro/clientes/ClientesPage'), 'ClientesPage'),
    empresas: tela(() => import('./cadastro/empresas/EmpresasPage'), 'EmpresasPage'),
    funcionarios: tela(() => import('./cadastro/lista/FuncionariosPage'), 'FuncionariosPage'),
    importacao: tela(() => import('./cadastro/importacao/ImportacaoPage'), 'ImportacaoPage'),
    logs: tela(() => import('./data/trilha/LogsPage'), 'LogsPage'),
    organizacao: tela(() => import('./cadastro/organizacao/OrganizacaoPage'), 'OrganizacaoPage'),
    'prazos-dp': tela(() => import('./cadastro/prazos/PrazosDpPage'), 'PrazosDpPage'),
    'regularidade-pf': tela(() => import('./cadastro/regularidade/RegularidadePfPage'), 'RegularidadePfPage'),
    usuarios: tela(() => import('./shell/usuarios/UsuariosPage'), 'UsuariosPage'),
    identidade: tela(() => import('./shell/identidade/IdentidadePage'), 'IdentidadePage'),
  },
  lugares: {
    console: tela(() => import('./plataforma/console/ConsoleDaPlataforma'), 'ConsoleDaPlataforma'),
  },
  publicas: {
    '/confirmar-email': tela(() => import('./shell/entrada/ConfirmarEmailPage'), 'ConfirmarEmailPage'),
  },
  pecas: {
    seloDoSuporte: tela(() => import('./plataforma/suporte/SeloDoAmbienteDeCliente'), 'SeloDoAmbienteDeCliente'),
    portaoDoSuporte: tela(() => import('./plataforma/suporte/PortaoDoSuporte'), 'PortaoDoSuporte'),
  },
}
