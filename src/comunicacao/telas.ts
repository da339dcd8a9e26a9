/*
 * Lists the communication screens, a public route and some smaller pieces for the shell, each
 * behind a dynamic import so that its module can load apart from this list.
 */
import { type Salas, tela } from '@/shell/inicio/salas'

/**
 * The second argument of tela names the export to take from the imported module, so renaming a
 * page means changing both. The keys are also used outside this list: the alarm's reply button
 * goes to /app/mensagens and asks podeAbrir about "mensagens".
 */
export const sala: Partial<Salas> = {
  telas: {
    'central-ajuda': tela(() => import('./ajuda/central/CentralDeAjudaPage'), 'CentralDeAjudaPage'),
    'central-comunicacao': tela(() => import('./avisar/central/CentralComunicacaoPage'), 'CentralComunicacaoPage'),
    'canais-comunicacao': tela(() => import('./avisar/canal/CanaisComunicacaoPage'), 'CanaisComunicacaoPage'),
    'whatsapp-qr': tela(() => import('./escritorio/tela/WhatsAppQrPage'), 'WhatsAppQrPage'),
    'caixa-de-conversas': tela(() => import('./escritorio/caixa/CaixaUnificadaPage'), 'CaixaUnificadaPage'),
    whatsapp: tela(() => import('./atender/caixa/WhatsAppPage'), 'WhatsAppPage'),
    'atendimento-whatsapp': tela(() => import('./atender/robo/AtendimentoWaPage'), 'AtendimentoWaPage'),
    'conexao-whatsapp': tela(() => import('./atender/conexao/ConexaoWhatsAppPage'), 'ConexaoWhatsAppPage'),
    suporte: tela(() => import('./suporte/SuportePage'), 'SuportePage'),
    nps: tela(() => import('./avaliar/NpsPage'), 'NpsPage'),
    mensagens: tela(() => import('./recados/MensagensPage'), 'MensagensPage'),
  },
  publicas: {
    '/aulas/*': tela(() => import('./ajuda/aulas/tocar/AulasPage'), 'AulasPage'),
  },
  pecas: {
    contadorDasMensagens: tela(() => import('./recados/ContadorDasMensagens'), 'ContadorDasMensagens'),
    botaoDeAjuda: tela(() => import('./ajuda/naTela/BotaoDeAjuda'), 'BotaoDeAjuda'),
  },
}
