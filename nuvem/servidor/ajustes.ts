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
  /** O que se diz ao abrir a quem instala: um ajuste que não se percebeu, ou que falta. */
  avisos: readonly string[]
}

/** Um arquivo de ajustes deixa muitas vezes as aspas e os espaços no valor. */
const semAspas = (texto = ''): string =>
  texto
    .trim()
    .replace(/^(["'])(.*)\1$/s, '$2')
    .trim()

const lista = (texto: string | undefined, separador: string | RegExp = ','): string[] =>
  semAspas(texto)
    .split(separador)
    .map(item => item.trim())
    .filter(Boolean)

const SIM: readonly string[] = ['sim', 's', 'true', '1', 'yes', 'y', 'on']
const NAO: readonly string[] = ['nao', 'não', 'n', 'false', '0', 'no', 'off']

const ehEnderecoWeb = (texto: string): boolean => /^https?:/i.test(texto) && URL.canParse(texto)
/** O navegador diz a origem com o domínio em minúsculas, e sem a porta de sempre. */
const comoNoNavegador = (texto: string): string =>
  ehEnderecoWeb(texto) ? new URL(texto).href.replace(/\/+$/, '') : texto

const SEM_PROTOCOLO = /^(?!https?\b)[\w-]+(?:\.[\w-]+)*(:\d+)?(?:\/[^/].*|\/?)$/i

/** Sem protocolo, o link de uma carta não abre. Numa porta própria responde este servidor, que só fala http. */
export function lerEnderecoPublico(texto: string | undefined): string | undefined {
  const dito = semAspas(texto)
  if (ehEnderecoWeb(dito)) return comoNoNavegador(dito)
  const [achado, porta] = SEM_PROTOCOLO.exec(dito) ?? []
  return achado && comoNoNavegador(`${porta ? 'http' : 'https'}://${achado}`)
}

/** O nome do fuso como os navegadores o escrevem. Um aparelho antigo não conhece os que são só um número, como "-04:00". */
export function lerFuso(texto: string | undefined): string | undefined {
  const timeZone = semAspas(texto)
  if (!/^[a-z]/i.test(timeZone)) return undefined
  try {
    return new Intl.DateTimeFormat('pt-BR', { timeZone }).resolvedOptions().timeZone
  } catch {
    return undefined
  }
}

/** O que só toca uma parte diz-se, e o servidor abre: quem o atualiza não fica sem ele por um ajuste que já lá estava. */
export function ajustesDoProcesso(env: NodeJS.ProcessEnv): Ajustes {
  const avisos: string[] = []
  const avisar = (seFor: unknown, frase: string) => void (seFor && avisos.push(frase))

  const porta = Number(semAspas(env.PORT) || 3000)
  if (!Number.isInteger(porta) || porta < 0 || porta > 65_535)
    throw new ErroDaNuvem('invalid-argument', `PORT não é uma porta: "${env.PORT}".`)

  // Com outro relógio no lugar, os pontos e as folhas de todos sairiam errados.
  for (const nome of ['FUSO', 'VITE_FUSO'])
    if (semAspas(env[nome]) && !lerFuso(env[nome]))
      throw new ErroDaNuvem(
        'invalid-argument',
        `${nome} não é um fuso: "${env[nome]}". Escreva-o como "America/Manaus".`,
      )

  function simOuNao(nome: string, semDizer: boolean): boolean {
    const dito = semAspas(env[nome]).toLowerCase()
    const conhecido = SIM.includes(dito) || NAO.includes(dito)
    avisar(dito && !conhecido, `${nome} tem de ser "sim" ou "nao", e "${dito}" vale "${semDizer ? 'sim' : 'nao'}".`)
    return conhecido ? SIM.includes(dito) : semDizer
  }

  const publico = semAspas(env.ENDERECO_PUBLICO)
  const enderecoPublico = lerEnderecoPublico(publico)
  avisar(
    publico && !ehEnderecoWeb(publico),
    `ENDERECO_PUBLICO tem de começar por "https://" ou "http://": "${publico}" ${enderecoPublico ? `vale "${enderecoPublico}"` : 'não vale'}.`,
  )

  const equipe = lista(env.EQUIPE, /[\s,;]+/).map(email => email.toLowerCase())
  const tortos = equipe.filter(email => !/^[^@]+@[^@]+$/.test(email))
  avisar(tortos.length, `EQUIPE leva endereços de e-mail, e "${tortos.join(' ')}" não é um.`)

  const smtp = semAspas(env.SMTP_URL)
  const smtpVale = /^smtps?:\/\/[^/]/i.test(smtp) && URL.canParse(smtp)
  const remetente = semAspas(env.EMAIL_REMETENTE)
  // Tem uma senha: não se repete o que lá está.
  avisar(
    smtp && !smtpVale,
    'Nenhum e-mail sai: SMTP_URL tem de ser como "smtps://usuario:senha@servidor:465". Numa senha, os símbolos vão codificados: "#" é "%23", "/" é "%2F".',
  )
  avisar(smtpVale && !remetente, 'Falta EMAIL_REMETENTE: sem ele, SMTP_URL não manda nenhum e-mail.')
  avisar(
    smtpVale && remetente && !enderecoPublico,
    'Falta ENDERECO_PUBLICO: os e-mails que levam um link saem sem ele, ou não saem.',
  )

  return {
    porta,
    // Também com aspas: é a pasta em que os dados já estão.
    dados: env.DADOS || 'dados',
    databaseUrl: semAspas(env.DATABASE_URL) || undefined,
    pagina: env.PAGINA || 'dist/pagina',
    ambientePadrao: env.AMBIENTE_PADRAO || 'principal',
    enderecoPublico,
    origens: lista(env.ORIGENS).map(comoNoNavegador),
    equipe: equipe.filter(email => !tortos.includes(email)),
    atrasDeProxy: simOuNao('ATRAS_DE_PROXY', false),
    demonstracao: simOuNao('DEMONSTRACAO', true),
    rotinas: true,
    registro: 'normal',
    variaveis: { ...env, SMTP_URL: smtpVale ? smtp : '', EMAIL_REMETENTE: remetente },
    avisos,
  }
}

export const naoConfigurado = (oQue: string, ajuste: string): ErroDaNuvem =>
  new ErroDaNuvem('failed-precondition', `${oQue}: não configurado neste servidor (ajuste ${ajuste}).`, {
    naoConfigurado: ajuste,
  })
