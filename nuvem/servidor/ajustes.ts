import { ErroDaNuvem } from '../comum/erros'

export interface Ajustes {
  porta: number
  /** Pasta onde fica tudo o que o servidor guarda. */
  dados?: string
  /** Nada vai para o disco: é assim que os testes abrem o servidor. */
  memoria?: boolean
  databaseUrl?: string
  /** Pasta da página construída; sem ela o servidor só atende a plataforma. */
  pagina?: string
  ambientePadrao: string
  /** Endereço público do sistema: é para lá que apontam os links mandados por e-mail. */
  enderecoPublico?: string
  /** Outras origens que podem chamar o servidor (o aplicativo do aparelho). */
  origens: readonly string[]
  /** E-mails da equipe da plataforma. Só valem com o endereço confirmado. */
  equipe: readonly string[]
  /** Atrás de um proxy, o endereço de quem pede vem em X-Forwarded-For. */
  atrasDeProxy: boolean
  /** Se o servidor abre também a empresa de exemplo. */
  demonstracao: boolean
  /** O que cada linha de trabalho abre; sem ele, os trabalhos pesados correm no próprio processo do servidor. */
  programaDasLinhas?: URL
  /** As rotinas com hora marcada ficam desligadas nos testes. */
  rotinas: boolean
  registro: 'normal' | 'calado' | NodeJS.WritableStream
  /** De onde os conectores leem as credenciais dos serviços de fora. */
  variaveis: Readonly<Record<string, string | undefined>>
}

const lista = (texto: string | undefined): string[] =>
  (texto ?? '')
    .split(',')
    .map(item => item.trim())
    .filter(Boolean)

const recusar = (frase: string): never => {
  throw new ErroDaNuvem('invalid-argument', frase)
}

/** Um "true" que se tomasse por "não" só se daria por ele meses depois. */
function simOuNao(env: NodeJS.ProcessEnv, nome: string, semDizer: boolean): boolean {
  const dito = env[nome]?.trim().toLowerCase()
  if (!dito) return semDizer
  if (dito === 'sim') return true
  return dito === 'nao' || dito === 'não' ? false : recusar(`${nome} tem de ser "sim" ou "nao": "${env[nome]}".`)
}

const ENDERECO_WEB = /^https?:\/\/[^/]/i
const ENDERECO_SMTP = /^smtps?:\/\/[^/]/i

/** Os que estão errados saem em cartas e papéis, ou calam as cartas todas, sem que ninguém aqui o veja. */
function conferirEnderecos({ ENDERECO_PUBLICO, SMTP_URL }: NodeJS.ProcessEnv, equipe: readonly string[]): void {
  if (ENDERECO_PUBLICO && !(ENDERECO_WEB.test(ENDERECO_PUBLICO) && URL.canParse(ENDERECO_PUBLICO)))
    recusar(`ENDERECO_PUBLICO tem de começar por "https://" ou "http://": "${ENDERECO_PUBLICO}".`)
  // Tem uma senha: não se repete o que lá está.
  if (SMTP_URL && !(ENDERECO_SMTP.test(SMTP_URL) && URL.canParse(SMTP_URL)))
    recusar(
      'SMTP_URL tem de ser como "smtps://usuario:senha@servidor:465". Numa senha, os símbolos vão codificados: "#" é "%23", "/" é "%2F".',
    )
  const torto = equipe.find(email => !/^[^\s@;]+@[^\s@;]+$/.test(email))
  if (torto) recusar(`EQUIPE leva endereços de e-mail separados por vírgulas: "${torto}" não é um.`)
}

/** O que falta, e só se descobriria quando uma carta não saísse, ou saísse sem os links. */
export function oQueFaltaAjustar({ enderecoPublico, variaveis }: Pick<Ajustes, 'enderecoPublico' | 'variaveis'>) {
  const { SMTP_URL, EMAIL_REMETENTE } = variaveis
  if (!SMTP_URL) return null
  if (!EMAIL_REMETENTE) return 'Falta EMAIL_REMETENTE: sem ele, SMTP_URL não manda nenhum e-mail.'
  return enderecoPublico ? null : 'Falta ENDERECO_PUBLICO: os e-mails que levam um link saem sem ele, ou não saem.'
}

export function ajustesDoProcesso(env: NodeJS.ProcessEnv): Ajustes {
  const porta = Number(env.PORT || 3000)
  if (!Number.isInteger(porta) || porta < 0 || porta > 65_535) recusar(`PORT não é uma porta: "${env.PORT}".`)
  const equipe = lista(env.EQUIPE).map(e => e.toLowerCase())
  conferirEnderecos(env, equipe)
  return {
    porta,
    dados: env.DADOS || 'dados',
    databaseUrl: env.DATABASE_URL || undefined,
    pagina: env.PAGINA || 'dist/pagina',
    ambientePadrao: env.AMBIENTE_PADRAO || 'principal',
    enderecoPublico: env.ENDERECO_PUBLICO?.replace(/\/+$/, '') || undefined,
    origens: lista(env.ORIGENS),
    equipe,
    atrasDeProxy: simOuNao(env, 'ATRAS_DE_PROXY', false),
    demonstracao: simOuNao(env, 'DEMONSTRACAO', true),
    rotinas: true,
    registro: 'normal',
    variaveis: env,
  }
}

export const naoConfigurado = (oQue: string, ajuste: string): ErroDaNuvem =>
  new ErroDaNuvem('failed-precondition', `${oQue}: não configurado neste servidor (ajuste ${ajuste}).`, {
    naoConfigurado: ajuste,
  })
