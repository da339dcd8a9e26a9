const ENTIDADES: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;', "'": '&#39;' }

/** Serve no texto e dentro de atributos, com qualquer das aspas. */
export const escaparHtml = (texto: unknown): string =>
  String(texto ?? '').replace(/[&<>"']/g, caractere => ENTIDADES[caractere]!)

const comQuebras = (html: string, quebra: string) => html.replace(/\r\n?|\n/g, quebra)

export const textoEscapadoEmHtml = (texto: unknown): string => comQuebras(escaparHtml(texto), '<br/>')

/** Como o texto escapado, com **trechos** em negrito. */
export const textoEmHtml = (texto: unknown, quebra = '<br/>'): string =>
  comQuebras(escaparHtml(texto).replace(/\*\*([^*\r\n]+)\*\*/g, '<b>$1</b>'), quebra)

const IMAGEM_EM_DADOS = /^data:image\/(?:png|jpeg|jpg|webp|gif|svg\+xml);base64,[a-z\d+/]+=*$/i

export const ehImagemEmDados = (valor: unknown, maximo = Number.POSITIVE_INFINITY): valor is string =>
  typeof valor === 'string' && valor.length <= maximo && IMAGEM_EM_DADOS.test(valor)

export const semScripts = (html: string): string => html.replace(/<script\b[\s\S]*?<\/script>/gi, '')

/** O papel sem a ordem de se imprimir ao abrir. */
export const semImpressaoAutomatica = (html: string | null | undefined): string =>
  (html ?? '').replaceAll('window.print()', 'void 0')
