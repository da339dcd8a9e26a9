import { type Salas, tela } from '@/shell/inicio/salas'

export const sala: Partial<Salas> = {
  telas: {
    whatsapp: tela(() => import('./atender/caixa/WhatsAppPage'), 'WhatsAppPage'),
    'atendimento-whatsapp': tela(() => import('./atender/robo/AtendimentoWaPage'), 'AtendimentoWaPage'),
    'conexao-whatsapp': tela(() => import('./atender/conexao/ConexaoWhatsAppPage'), 'ConexaoWhatsAppPage'),
  },
}
