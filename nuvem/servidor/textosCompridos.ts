import { ErroDaNuvem } from '../comum/erros'
import { ehMapa } from '../comum/valores'

/** O maior que uma tela deixa escrever tem 12.000. Uma expressão regular pode levar o quadrado do tamanho, com todos à espera. */
const MAIOR_TEXTO = 20_000

export const fraseDoTextoComprido = (maximo: number | bigint): string =>
  `Um dos textos ficou longo demais: aqui cabem até ${maximo.toLocaleString('pt-BR')} letras. Encurte-o e tente de novo.`

const COMECO_DO_ARQUIVO = /^data:[\w.+/;=,-]{0,100};base64,/

/** Uma imagem, ou outro arquivo, em base64: procura-se o que não é dele, que custa sempre o mesmo por letra. */
function ehArquivo(texto: string): boolean {
  const inicio = COMECO_DO_ARQUIVO.exec(texto)?.[0].length ?? 0
  const fim = texto.endsWith('==') ? -2 : texto.endsWith('=') ? -1 : undefined
  return !/[^A-Za-z0-9+/]/.test(texto.slice(inicio, fim))
}

const temComprido = (valor: unknown): boolean =>
  typeof valor === 'string'
    ? valor.length > MAIOR_TEXTO && !ehArquivo(valor)
    : typeof valor === 'object' && valor !== null && Object.values(valor).some(temComprido)

/**
 * O que vem de fora passa por aqui antes de qualquer regra o ler: um só texto sem fim parava o servidor para todas as empresas.
 * `longos` são os campos que guardam um papel ou um arquivo inteiro.
 */
export function recusarTextosCompridos(dados: unknown, longos: readonly string[] = []): void {
  const aConferir =
    longos.length && ehMapa(dados)
      ? Object.entries(dados).flatMap(([campo, valor]) => (longos.includes(campo.split('.')[0]!) ? [] : [valor]))
      : dados
  if (!temComprido(aConferir)) return
  const frase = fraseDoTextoComprido(MAIOR_TEXTO)
  throw new ErroDaNuvem('invalid-argument', frase, [{ mensagem: frase }])
}
