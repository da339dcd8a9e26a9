const ENTIDADES: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;', "'": '&#39;' }

/** Serve no texto e dentro de atributos, com qualquer das aspas. */
export const escaparHtml = (texto: unknown): string =>
  String(texto ?? '').replace(/[&<>"']/g, caractere => ENTIDADES[caractere]!)

export const negrito = (texto: unknown): string => `<b>${escaparHtml(texto)}</b>`

const comQuebras = (html: string, quebra: string) => html.replace(/\r\n?|\n/g, quebra)

export const textoEscapadoEmHtml = (texto: unknown): string => comQuebras(escaparHtml(texto), '<br/>')

/** Como o texto escapado, com **trechos** em negrito. */
export const textoEmHtml = (texto: unknown, quebra = '<br/>'): string =>
  comQuebras(escaparHtml(texto).replace(/\*\*([^*\r\n]+)\*\*/g, '<b>$1</b>'), quebra)

const TEXTOS_DO_HTML = /<(style|script)\b[\s\S]*?<\/\1>|>[^<]{28,}/gi
const PALAVRA_COMPRIDA = /(?:&[#\w]+;|[^\s&>-]){28,}/gu
const PEDACO_DA_PALAVRA = /(?:&[#\w]+;|[^&]){12}(?!$)/gu

/**
 * Deixa partir uma palavra muito comprida (um e-mail, um código, um nome digitado sem espaços): numa tabela, a coluna
 * dela não encolheria, e as últimas sairiam da folha. O que se copia do papel continua inteiro.
 */
export const partirPalavrasCompridas = (html: string): string =>
  html.replace(TEXTOS_DO_HTML, (texto, estilo) =>
    estilo
      ? texto
      : texto.replace(PALAVRA_COMPRIDA, palavra => palavra.replace(PEDACO_DA_PALAVRA, pedaco => `${pedaco}<wbr>`)),
  )

const IMAGEM_EM_DADOS = /^data:image\/(?:png|jpeg|jpg|webp|gif|svg\+xml);base64,[a-z\d+/]+=*$/i

export const ehImagemEmDados = (valor: unknown, maximo = Number.POSITIVE_INFINITY): valor is string =>
  typeof valor === 'string' && valor.length <= maximo && IMAGEM_EM_DADOS.test(valor)

export const semScripts = (html: string): string => html.replace(/<script\b[\s\S]*?<\/script>/gi, '')

/** O papel sem a ordem de se imprimir ao abrir. */
export const semImpressaoAutomatica = (html: string | null | undefined): string =>
  (html ?? '').replaceAll('window.print()', 'void 0')
