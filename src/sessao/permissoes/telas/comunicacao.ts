/*
 * Declares the messaging screens along with their setup, help and support, spread over the
 * sections 'comunicacao', 'administracao' and 'inicio'.
 */
import { CONTAS_E_OPERACAO, EQUIPE, NA_RUA, QUEM_TRABALHA, SO_ADMIN } from '../conjuntos'
import type { DefinicaoDeTela } from './definicao'

/**
 * Only 'nps' and 'canais-comunicacao' name a collection, so only they can be matched to data
 * readers. The latter opens by address without being listed. Help and support carry todaEquipe,
 * which shows them to their roles whatever the granted list says.
 */
export const telasComunicacao: readonly DefinicaoDeTela[] = [
  { key: 'mensagens', rotulo: 'Mensagens', secao: 'comunicacao', roles: NA_RUA },
  { key: 'caixa-de-conversas', rotulo: 'Caixa de conversas', secao: 'comunicacao', roles: EQUIPE },
  { key: 'whatsapp', rotulo: 'Atendimento oficial', secao: 'comunicacao', roles: EQUIPE },
  { key: 'whatsapp-qr', rotulo: 'WhatsApp do escritório (QR)', secao: 'comunicacao', roles: EQUIPE },
  { key: 'central-comunicacao', rotulo: 'Central de Comunicação', secao: 'comunicacao', roles: EQUIPE },
  {
    key: 'nps',
    rotulo: 'Avaliação dos clientes',
    secao: 'comunicacao',
    roles: CONTAS_E_OPERACAO,
    colecoes: ['feedbacks'],
  },
  {
    key: 'canais-comunicacao',
    rotulo: 'Canais de envio',
    secao: 'comunicacao',
    roles: SO_ADMIN,
    foraDoMenu: true,
    colecoes: ['config_privada'],
  },
  { key: 'atendimento-whatsapp', rotulo: 'Robô do atendimento', secao: 'administracao', roles: SO_ADMIN },
  { key: 'conexao-whatsapp', rotulo: 'Conexão do WhatsApp', secao: 'administracao', roles: SO_ADMIN },
  { key: 'central-ajuda', rotulo: 'Central de Ajuda', secao: 'inicio', roles: QUEM_TRABALHA, todaEquipe: true },
  { key: 'suporte', rotulo: 'Suporte', secao: 'inicio', roles: EQUIPE, todaEquipe: true },
]
