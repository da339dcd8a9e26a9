import { FOLHA, QUEM_TRABALHA, SO_ADMIN } from '../conjuntos'
import type { DefinicaoDeTela } from './definicao'

export const telasAssinaturas: readonly DefinicaoDeTela[] = [
  {
    key: 'assinaturas',
    label: 'Documentos para assinar',
    secao: 'assinaturas',
    roles: FOLHA,
    extras: ['Assinaturas'],
    colecoes: ['assinaturas'],
  },
  {
    key: 'assinaturas-painel',
    label: 'Painel das assinaturas',
    secao: 'assinaturas',
    roles: FOLHA,
    extras: ['Assinaturas'],
    colecoes: ['assinaturas'],
  },
  {
    key: 'assinaturas-em-massa',
    label: 'Envio em massa',
    secao: 'assinaturas',
    roles: FOLHA,
    extras: ['Assinaturas'],
    colecoes: ['assinaturas_modelos'],
  },
  {
    key: 'assinaturas-modelos',
    label: 'Modelos das assinaturas',
    secao: 'assinaturas',
    roles: FOLHA,
    extras: ['Assinaturas'],
    colecoes: ['assinaturas_modelos'],
  },
  {
    key: 'assinaturas-contatos',
    label: 'Contatos das assinaturas',
    secao: 'assinaturas',
    roles: FOLHA,
    extras: ['Assinaturas'],
    colecoes: ['assinaturas_contatos'],
  },
  {
    key: 'assinaturas-relatorios',
    label: 'Relatórios das assinaturas',
    secao: 'assinaturas',
    roles: FOLHA,
    extras: ['Assinaturas'],
    colecoes: ['assinaturas'],
  },
  {
    key: 'assinaturas-eliminados',
    label: 'Histórico de exclusões',
    secao: 'assinaturas',
    roles: SO_ADMIN,
    colecoes: ['assinaturas'],
  },
  { key: 'assinaturas-configuracoes', label: 'Configurações', secao: 'assinaturas', roles: SO_ADMIN },
  { key: 'assinaturas-integracoes', label: 'Integrações', secao: 'assinaturas', roles: SO_ADMIN },
  {
    key: 'minhas-assinaturas',
    label: 'Minhas assinaturas',
    secao: 'assinaturas',
    roles: QUEM_TRABALHA,
    todaEquipe: true,
  },
]
