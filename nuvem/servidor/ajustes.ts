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

export function ajustesDoProcesso(env: NodeJS.ProcessEnv): Ajustes {
  const porta = Number(env.PORT || 3000)
  if (!Number.isInteger(porta) || porta < 0 || porta > 65_535)
    throw new ErroDaNuvem('invalid-argument', `PORT não é uma porta: "${env.PORT}".`)
  return {
    porta,
    dados: env.DADOS || 'dados',
    databaseUrl: env.DATABASE_URL || undefined,
    pagina: env.PAGINA || 'dist/pagina',
    ambientePadrao: env.AMBIENTE_PADRAO || 'principal',
    enderecoPublico: env.ENDERECO_PUBLICO?.replace(/\/+$/, '') || undefined,
    origens: lista(env.ORIGENS),
    equipe: lista(env.EQUIPE).map(e => e.toLowerCase()),
    atrasDeProxy: env.ATRAS_DE_PROXY === 'sim',
    rotinas: true,
    registro: 'normal',
    variaveis: env,
  }
}

export const naoConfigurado = (oQue: string, ajuste: string): ErroDaNuvem =>
  new ErroDaNuvem('failed-precondition', `${oQue}: não configurado neste servidor (ajuste ${ajuste}).`, {
    naoConfigurado: ajuste,
  })
