/*
 * Declares the signature screens in three groups: the working ones, opened by FOLHA or by the
 * extra role 'Assinaturas'; the administrative ones, kept to SO_ADMIN; and the personal one, for
 * QUEM_TRABALHA. The personal one carries todaEquipe, so a granted list that omits it doesn't hide
 * it from those roles.
 */
import { FOLHA, QUEM_TRABALHA, SO_ADMIN } from '../conjuntos'
import type { DefinicaoDeTela } from './definicao'

/**
 * The deletion history reads the same collection as the main screen but lists no extra role, so
 * 'Assinaturas' alone doesn't open it. Bulk sending depends on the templates collection, not on
 * 'assinaturas'.
 */
export const telasAssinaturas: readonly DefinicaoDeTela[] = [
  {
    key: 'assinaturas',
    rotulo: 'Documentos para assinar',
    secao: 'assinaturas',
    roles: FOLHA,
    extras: ['Assinaturas'],
    colecoes: ['assinaturas'],
  },
  {
    key: 'assinaturas-painel',
    rotulo: 'Painel das assinaturas',
    secao: 'assinaturas',
    roles: FOLHA,
    extras: ['Assinaturas'],
    colecoes: ['assinaturas'],
  },
  {
    key: 'assinaturas-em-massa',
    rotulo: 'Envio em massa',
    secao: 'assinaturas',
    roles: FOLHA,
    extras: ['Assinaturas'],
    colecoes: ['assinaturas_modelos'],
  },
  {
    key: 'assinaturas-modelos',
    rotulo: 'Modelos das assinaturas',
    secao: 'assinaturas',
    roles: FOLHA,
    extras: ['Assinaturas'],
    colecoes: ['assinaturas_modelos'],
  },
  {
    key: 'assinaturas-contatos',
    rotulo: 'Contatos das assinaturas',
    secao: 'assinaturas',
    roles: FOLHA,
    extras: ['Assinaturas'],
    colecoes: ['assinaturas_contatos'],
  },
  {
    key: 'assinaturas-relatorios',
    rotulo: 'Relatórios das assinaturas',
    secao: 'assinaturas',
    roles: FOLHA,
    extras: ['Assinaturas'],
    colecoes: ['assinaturas'],
  },
  {
    key: 'assinaturas-eliminados',
    rotulo: 'Histórico de exclusões',
    secao: 'assinaturas',
    roles: SO_ADMIN,
    colecoes: ['assinaturas'],
  },
  { key: 'assinaturas-configuracoes', rotulo: 'Configurações', secao: 'assinaturas', roles: SO_ADMIN },
  { key: 'assinaturas-integracoes', rotulo: 'Integrações', secao: 'assinaturas', roles: SO_ADMIN },
  {
    key: 'minhas-assinaturas',
    rotulo: 'Minhas assinaturas',
    secao: 'assinaturas',
    roles: QUEM_TRABALHA,
    todaEquipe: true,
  },
]
