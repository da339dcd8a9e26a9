import { CONTAS_E_OPERACAO, EQUIPE, NA_RUA, QUEM_TRABALHA, SO_ADMIN } from '../conjuntos'
import type { DefinicaoDeTela } from './definicao'

export const telasComunicacao: readonly DefinicaoDeTela[] = [
  { key: 'mensagens', label: 'Mensagens', secao: 'comunicacao', roles: NA_RUA },
  { key: 'caixa-de-conversas', label: 'Caixa de conversas', secao: 'comunicacao', roles: EQUIPE },
  { key: 'whatsapp', label: 'Atendimento oficial', secao: 'comunicacao', roles: EQUIPE },
  { key: 'whatsapp-qr', label: 'WhatsApp do escritório (QR)', secao: 'comunicacao', roles: EQUIPE },
  { key: 'central-comunicacao', label: 'Central de Comunicação', secao: 'comunicacao', roles: EQUIPE },
  {
    key: 'nps',
    label: 'Avaliação dos clientes',
    secao: 'comunicacao',
    roles: CONTAS_E_OPERACAO,
    colecoes: ['feedbacks'],
  },
  {
    key: 'canais-comunicacao',
    label: 'Canais de envio',
    secao: 'comunicacao',
    roles: SO_ADMIN,
    foraDoMenu: true,
    colecoes: ['config_privada'],
  },
  { key: 'atendimento-whatsapp', label: 'Robô do atendimento', secao: 'administracao', roles: SO_ADMIN },
  { key: 'conexao-whatsapp', label: 'Conexão do WhatsApp', secao: 'administracao', roles: SO_ADMIN },
  { key: 'central-ajuda', label: 'Central de Ajuda', secao: 'inicio', roles: QUEM_TRABALHA, todaEquipe: true },
  { key: 'suporte', label: 'Suporte', secao: 'inicio', roles: EQUIPE, todaEquipe: true },
]
