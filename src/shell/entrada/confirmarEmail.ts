/*
 * Holds the rules and texts shared by the card that requests a confirmation link and the page that
 * the link opens. Values taken from the address are checked against strict patterns before use,
 * and error codes are reduced to a small set of outcomes. Each outcome is a key of the text table,
 * so classification and wording stay in step through the types.
 */
import { lerFalha } from '@/sessao/erros/falha'
import { loginDoEndereco } from './enderecoInterno'

/**
 * Anchored at both ends, with a slash required after the first word: /app/postos matches, while
 * /application, //app and /app?x=1 don't.
 */
const DESTINO = /^\/(?:app|contador)(?:\/[\w.~-]+)*\/?$/

/** Para onde a confirmação volta: só o escritório e a área do contador. */
export function destinoSeguro(caminho: unknown): string {
  // Values that aren't strings become empty, fail the pattern and end up at /app.
  const limpo = typeof caminho === 'string' ? caminho.trim() : ''
  // The pattern accepts dots inside a segment, so /app/../x would match it; the second test
  // refuses that and the result is /app.
  return DESTINO.test(limpo) && !limpo.includes('..') ? limpo : '/app'
}

/**
 * Checks the shape alone: 16 to 512 letters, digits, underscores or hyphens. Null tells the page
 * to skip the request and report an incomplete link.
 */
export const codigoDeConfirmacao = (codigo: string | null): string | null =>
  codigo && /^[\w-]{16,512}$/.test(codigo) ? codigo : null

export const textosDaConfirmacao = {
  confirmado: {
    titulo: 'E-mail confirmado',
    texto: 'Pronto. Volte ao sistema: a tela que pediu a confirmação já pode seguir.',
  },
  vencido: {
    titulo: 'Este link venceu',
    texto: 'Peça outro na tela do sistema (botão “Enviar link de confirmação”) e use o e-mail mais novo.',
  },
  usado: {
    titulo: 'Este link já foi usado ou não vale mais',
    texto:
      'Se você já confirmou, é só voltar ao sistema e tocar em “Já confirmei”. Se não, peça outro link na tela e use o e-mail mais novo.',
  },
  conta: {
    titulo: 'Esta conta não pode ser confirmada',
    texto: 'A conta deste link foi desativada ou não existe mais. Fale com o administrador do sistema.',
  },
  rede: {
    titulo: 'Não deu para confirmar agora',
    texto: 'A conexão falhou no meio do caminho. Toque em “Tentar de novo” — o link continua valendo.',
  },
  'sem-codigo': {
    titulo: 'Link incompleto',
    texto:
      'O endereço chegou sem o código de confirmação (às vezes o aplicativo de e-mail corta o link). Abra o botão do e-mail de novo, ou peça outro link na tela do sistema.',
  },
  outro: {
    titulo: 'Não deu para confirmar',
    texto: 'O sistema de login recusou este link. Peça outro na tela do sistema e use o e-mail mais novo.',
  },
} as const

/**
 * Derived from the table, so a new outcome begins with its texts there.
 */
export type DesfechoDaConfirmacao = keyof typeof textosDaConfirmacao

/**
 * Too many requests and internal errors are grouped with network failures because that is the
 * outcome for which the page offers another attempt.
 */
const DESFECHOS: Readonly<Record<string, DesfechoDaConfirmacao>> = {
  'auth/expired-action-code': 'vencido',
  'auth/invalid-action-code': 'usado',
  'auth/user-disabled': 'conta',
  'auth/user-not-found': 'conta',
  'auth/network-request-failed': 'rede',
  'auth/too-many-requests': 'rede',
  'auth/internal-error': 'rede',
}

/**
 * An unlisted code becomes outro. A failure can't come out as confirmado, since no entry maps to
 * it.
 */
export const classeDoErroDeConfirmacao = (erro: unknown): DesfechoDaConfirmacao =>
  DESFECHOS[lerFalha(erro).codigo] ?? 'outro'

/** O cartão que uma tela mostra a quem ainda não provou que o e-mail é seu. */
export const confirmarEmail = {
  titulo: 'Confirme o seu e-mail',
  // An empty address yields the sentence about the account having no e-mail; a filled one names
  // the login taken from it, so the person recognises what they sign in with.
  semCaixa: (endereco: string) =>
    `${endereco ? `Você entra com o usuário “${loginDoEndereco(endereco)}”, que não tem` : 'Esta conta não tem'} e-mail para confirmar. Peça a um administrador para cadastrar o seu em Usuários & Permissões.`,
  porQue: 'Para continuar, o sistema precisa saber que o e-mail desta conta é mesmo seu.',
  passo1: 'Peça o link pelo botão abaixo.',
  passo2: 'Abra o e-mail que chegar e toque no link. Se não achar, olhe também na caixa de spam.',
  passo3: 'Volte a esta tela e toque em “Já confirmei”.',
  enviado: (endereco: string) => `Link enviado para ${endereco}.`,
  muitosPedidos: 'Você já pediu vários links há pouco. Use o e-mail mais novo, ou espere um pouco para pedir outro.',
  aindaNao: 'A confirmação ainda não chegou. Abra o link do e-mail mais novo e toque em “Já confirmei” de novo.',
  enviar: (endereco: string) => `Enviar link de confirmação para ${endereco}`,
  jaConfirmei: 'Já confirmei',
}
