/*
 * Registers the screens of the signatures area, tying each screen name or public address to the
 * module that holds its page. Every import() sits inside a function, so evaluating this table does
 * not by itself load a page.
 */
import { type Salas, tela } from '@/shell/inicio/salas'

/**
 * Entries in telas go by a plain name, those in publicas by a path whose ":" segments are
 * parameters; the "?" in "/v/:codigo?" lets the address come without a code. The text given to
 * tela repeats the last segment of the import path, so renaming a page means changing both.
 */
export const sala: Partial<Salas> = {
  telas: {
    assinaturas: tela(() => import('./acompanhar/AssinaturasPage'), 'AssinaturasPage'),
    'assinaturas-painel': tela(
      () => import('./acompanhar/painel/PainelDasAssinaturasPage'),
      'PainelDasAssinaturasPage',
    ),
    'assinaturas-relatorios': tela(
      () => import('./acompanhar/painel/RelatoriosAssinaturasPage'),
      'RelatoriosAssinaturasPage',
    ),
    'assinaturas-eliminados': tela(() => import('./acompanhar/HistoricoDeExclusoesPage'), 'HistoricoDeExclusoesPage'),
    'assinaturas-em-massa': tela(() => import('./emMassa/EnvioEmMassaPage'), 'EnvioEmMassaPage'),
    'assinaturas-modelos': tela(() => import('./modelos/ModelosAssinaturaPage'), 'ModelosAssinaturaPage'),
    'assinaturas-contatos': tela(() => import('./contatos/ContatosAssinaturaPage'), 'ContatosAssinaturaPage'),
    'assinaturas-configuracoes': tela(() => import('./ajustes/AssinaturasConfigPage'), 'AssinaturasConfigPage'),
    'assinaturas-integracoes': tela(() => import('./integracoes/IntegracoesAssinaturas'), 'IntegracoesAssinaturas'),
    'minhas-assinaturas': tela(() => import('./minhas/MinhasAssinaturasPage'), 'MinhasAssinaturasPage'),
    documentos: tela(() => import('./cofreDeDocumentos/DocumentosPage'), 'DocumentosPage'),
  },
  publicas: {
    '/certificado-em-nuvem': tela(() => import('./certificado/RetornoDoCertificado'), 'RetornoDoCertificado'),
    '/v/:codigo?': tela(() => import('./verificar/VerificacaoPublicaPage'), 'VerificacaoPublicaPage'),
    '/assinatura/:orgId/:token': tela(() => import('./assinar/AssinaturaPublicaPage'), 'AssinaturaPublicaPage'),
  },
}
