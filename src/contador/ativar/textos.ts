/*
 * Interface sentences for turning the Central on and off and for managing the accountants' access.
 * The two confirmation prompts take their word from PALAVRAS, which the server-side check reads
 * too, so prompt and accepted word change together. Entries that need a name or a count are
 * functions; the rest are plain strings.
 */
import { PALAVRAS } from './palavras'

/**
 * retencoesComACentral and desligarExplica describe two sides of one rule: invoices withhold by
 * law while the Central is on and by contract after it is turned off. A change to that rule
 * touches both sentences.
 */
export const ambiente = {
  ativar: 'Ativar a Central',
  desligar: 'Desligar a Central',
  confirmeAtivar: `Digite ${PALAVRAS.ativar} para confirmar`,
  confirmeDesligar: `Digite ${PALAVRAS.desligar} para confirmar`,
  retencoesComACentral:
    'O que muda já: as próximas faturas retêm o que a lei manda, e não o que o contrato diz, onde os dois diferem. Cada fatura mostra a diferença antes de ser emitida.',
  desligarExplica:
    'Os contadores perdem o acesso na hora e a trava sai. Nada é apagado: os valores publicados ficam nos campos, que voltam a ser da equipe, e as próximas faturas retêm o que o contrato diz.',
  camposTitulo: 'O que passa a ser do contador',
  soEmAberto: '(só os novos e os em aberto)',
  nadaTravaAqui: 'nada trava aqui.',
  aindaComAEquipe: 'Continua com a equipe:',
  modoSuporte: 'No acesso de suporte você só acompanha: quem age na Central é o administrador do cliente.',
  so_admin: 'Só o administrador age na Central.',
  empresas: 'Empresas que ele atende',
  cancelarConvite: 'Cancelar o convite',
  revogar: 'Encerrar o acesso',
  cancelarConviteConfirma: (nome: string) => `O link mandado para ${nome} deixa de valer.`,
  revogarConfirma: (nome: string) =>
    `${nome} perde o acesso agora, mesmo com a tela aberta. O que já foi publicado continua valendo.`,
  conviteCancelado: 'Convite cancelado.',
  acessoEncerrado: 'Acesso encerrado.',
  acessos: 'Acessos dos contadores',
  acessosAjuda: 'Cada código digitado, cada entrada neste cliente e cada tela recusada.',
  // `quantos` is the number of entries on display, so janela(50) reads "Mostrando os 50 mais
  // recentes."
  janela: (quantos: number) => `Mostrando os ${quantos} mais recentes.`,
  semAcessos: 'Nenhum contador entrou ainda.',
  historico: 'Histórico da Central',
  semHistorico: 'Nada aconteceu na Central ainda.',
}
