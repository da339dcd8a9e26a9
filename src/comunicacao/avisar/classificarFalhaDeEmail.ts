import { comInicialMaiuscula, comPontoFinal } from '@/data/texto/basico'

export type ClasseDeFalhaDeEmail =
  | 'bloqueado'
  | 'naoConfigurado'
  | 'cofre'
  | 'endereco'
  | 'autenticacao'
  | 'conexao'
  | 'limite'
  | 'remetente'
  | 'destinatario'
  | 'outro'

export interface FalhaDeEmail {
  tipo: ClasseDeFalhaDeEmail
  /** Uma frase para quem lê o histórico. */
  texto: string
  /** O defeito está na conta que envia, e não nesta carta. */
  daConexao: boolean
}

/** O motivo de uma carta que não se tentou: a conta do servidor é de todas as empresas, e esta já gastou o que lhe cabe. */
export const LIMITE_DO_DIA =
  'a empresa já mandou hoje os e-mails que cabem na conta do sistema. Mande amanhã, ou conecte o e-mail da empresa em Central de Comunicação → Remetentes'

/** O motivo de uma carta que a conta por onde ia só leva mais tarde: o provedor dela deixa mandar umas tantas por dia, ou por hora. */
export const LIMITE_DO_PROVEDOR = 'a conta de e-mail já mandou o que o provedor dela deixa por agora'

/** A quantos endereços chega, num dia, o que sai por si do que uma só conta gravou. */
export const CAUSADOS_POR_DIA = 300
/** O motivo de uma carta que não se tentou: a conta que a causou já fez sair hoje as que lhe cabem. Por si, não sai mais tarde. */
export const LIMITE_DE_QUEM_GRAVOU = `o que esta pessoa gravou já fez sair hoje ${CAUSADOS_POR_DIA} e-mails`

/** O que o próprio sistema disse, e não um servidor de e-mail: lê-se tal como está. */
const DITOS_PELO_SISTEMA: readonly string[] = [LIMITE_DO_DIA, LIMITE_DE_QUEM_GRAVOU]

const CLASSES: Record<ClasseDeFalhaDeEmail, Omit<FalhaDeEmail, 'tipo'>> = {
  bloqueado: { texto: 'O envio estava desligado na Central de Comunicação.', daConexao: false },
  naoConfigurado: { texto: 'Nenhuma conta de e-mail está conectada.', daConexao: true },
  cofre: { texto: 'A senha guardada da conta não abre. Conecte a conta de novo.', daConexao: true },
  endereco: { texto: 'O endereço do servidor de saída não é permitido.', daConexao: true },
  autenticacao: { texto: 'O servidor de e-mail não aceitou o usuário ou a senha da conta.', daConexao: true },
  conexao: { texto: 'Não foi possível falar com o servidor de e-mail.', daConexao: true },
  limite: { texto: 'A conta passou do limite de envios do provedor. Tente mais tarde.', daConexao: false },
  remetente: { texto: 'O servidor não aceita enviar por este remetente.', daConexao: true },
  destinatario: { texto: 'O endereço de quem recebe não existe ou recusou a mensagem.', daConexao: false },
  outro: { texto: 'O servidor de e-mail recusou a mensagem.', daConexao: false },
}

/** Entra-se na conta, e ela não pode escrever pelo endereço que se lhe pôs. Cada servidor o diz com outro código. */
const DE_REMETENTE = /sendasdenied|not owned by user|permissions? to send as/
const AUTENTICACAO = [
  /(?:^|[^\d.])(?:530|534|535)(?=[\s-]|$)/,
  /(?:^|[\s-])5\.7\.(?:8|9|139|3|57)(?=[\s:;,)]|$)/,
  /invalid login|username and password|badcredentials|authentication unsuccessful|authentication failed/,
  /authentication required|auth[\s\S]*fail|senha de app/,
]
const CONEXAO = [
  /econnrefused|etimedout|enotfound|eai_again|econnreset|ehostunreach|enetunreach/,
  /\bcertificate\b|self.signed|\b(?:tls|ssl)\b|greeting never received|connection timeout|connection closed|socket/,
  /tempo esgotado|n[ãa]o respondeu|não encontrei o servidor/,
]
/** O código ampliado: classe, assunto e detalhe. */
const AMPLIADO = /(?:^|[\s-])([45])\.(\d{1,3})\.(\d{1,3})(?=[\s:;,)]|$)/
const BASICO = /(?:^|[^\d.])([45]\d\d)(?=[\s-]|$)/
const DE_LIMITE =
  /rate.?limit|too many|quota|throttl|limit exceeded|exceeded.*(?:limit|per (?:hour|day))|daily.*limit|muitas mensagens/
/** Também falam de um limite, e é o desta carta, ou o de quem a recebe: mais tarde dá no mesmo. */
const DE_CAIXA_CHEIA = /mailbox.*\bfull\b|\b(?:mailbox|disk|storage) quota|over.?quota/
const DE_TAMANHO = /\bsize\b/
const DE_DESTINATARIO =
  /recipient|mailbox|user unknown|unknown user|no such user|does not exist|address rejected|destinat[áa]rio/

function peloCodigoAmpliado(erro: string, [, classe, assunto, detalhe]: RegExpExecArray): ClasseDeFalhaDeEmail {
  const z = Number(detalhe)
  switch (Number(assunto)) {
    case 7:
      return classe === '4' ? 'limite' : 'outro'
    case 4:
      return z === 5 ? 'limite' : 'conexao'
    case 3:
      return z === 4 ? 'outro' : 'limite'
    case 1:
      return z === 7 || z === 8 ? 'remetente' : 'destinatario'
    case 2:
      if (z === 1 || z === 2) return 'destinatario'
      return z !== 3 && DE_LIMITE.test(erro) ? 'limite' : 'outro'
    default:
      return 'outro'
  }
}

function classeDe(erro: string): ClasseDeFalhaDeEmail {
  if (/desligad[oa] na central|est[áa] desligad/.test(erro)) return 'bloqueado'
  if (/n[ãa]o configurado/.test(erro)) return 'naoConfigurado'
  if (erro.includes('cofre')) return 'cofre'
  if (/endere[çc]o n[ãa]o permitido|aponta para uma rede interna/.test(erro)) return 'endereco'
  if (DE_REMETENTE.test(erro)) return 'remetente'
  if (AUTENTICACAO.some(sinal => sinal.test(erro))) return 'autenticacao'
  if (CONEXAO.some(sinal => sinal.test(erro))) return 'conexao'
  const ampliado = AMPLIADO.exec(erro)
  if (ampliado) return peloCodigoAmpliado(erro, ampliado)
  const basico = Number(BASICO.exec(erro)?.[1])
  if (basico === 421) return 'conexao'
  if (basico >= 450 && basico <= 452) return 'limite'
  if (DE_CAIXA_CHEIA.test(erro)) return 'destinatario'
  if (DE_LIMITE.test(erro) && !DE_TAMANHO.test(erro)) return 'limite'
  return DE_DESTINATARIO.test(erro) ? 'destinatario' : 'outro'
}

/**
 * A conta por onde a carta ia já não leva mais por agora. Só o código não o prova: com os mesmos se recusa para sempre um endereço, e
 * por ele ficavam à espera as cartas de todos.
 */
export function ehLimiteDaConta(erro: string): boolean {
  const dito = erro.toLowerCase()
  // "552" é sempre da caixa de quem recebe, ou do tamanho da carta.
  const deQuemRecebe = DE_CAIXA_CHEIA.test(dito) || BASICO.exec(dito)?.[1] === '552'
  return classeDe(dito) === 'limite' && DE_LIMITE.test(dito) && !deQuemRecebe
}

/** De que espécie é a falha que o servidor de e-mail contou. */
export function classificarFalhaDeEmail(erro: string): FalhaDeEmail {
  if (!erro.trim()) return { tipo: 'outro', texto: 'Falhou sem explicação do servidor.', daConexao: false }
  if (DITOS_PELO_SISTEMA.includes(erro))
    return { tipo: 'limite', texto: comPontoFinal(comInicialMaiuscula(erro)), daConexao: false }
  const tipo = classeDe(erro.toLowerCase())
  return { tipo, ...CLASSES[tipo] }
}
