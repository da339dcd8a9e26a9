import { ErroDaNuvem } from './erros'

// Metade de um caractere (\p{Cs}) não tem forma em UTF-8: dois ids diferentes virariam o mesmo no banco.
const SEGMENTO = /^[^/\s\p{Cc}\p{Cs}]{1,400}$/u

/** O que cabe, com a chave de um índice, numa linha de índice do PostgreSQL. */
const TAMANHO_MAXIMO_DO_CAMINHO = 500

/** Um caminho seguro: segmentos não vazios, sem "." nem "..", sem brancos. */
export const segmentosValidos = (caminho: string): boolean =>
  caminho.length <= TAMANHO_MAXIMO_DO_CAMINHO &&
  caminho.split('/').every(s => SEGMENTO.test(s) && s !== '.' && s !== '..' && !s.startsWith('__'))

/** Um texto que pode ser o id de um registro. */
export const serveDeId = (valor: unknown): valor is string =>
  typeof valor === 'string' && !valor.includes('/') && segmentosValidos(valor)

const conferir = (caminho: unknown, resto: 0 | 1, oQue: string): string => {
  if (typeof caminho !== 'string' || !segmentosValidos(caminho) || caminho.split('/').length % 2 !== resto)
    throw new ErroDaNuvem('invalid-argument', `Caminho de ${oQue} inválido.`)
  return caminho
}
export const conferirColecao = (caminho: unknown): string => conferir(caminho, 1, 'coleção')
export const conferirDocumento = (caminho: unknown): string => conferir(caminho, 0, 'documento')

export const colecaoDoDocumento = (caminho: string): string => caminho.slice(0, caminho.lastIndexOf('/'))
export const idDoCaminho = (caminho: string): string => caminho.slice(caminho.lastIndexOf('/') + 1)

/**
 * Tudo o que está sob `orgs/<id>/` pertence àquele ambiente; o resto é da raiz (ambiente "").
 * `colecao` é o nome sem o prefixo do ambiente: "funcionarios", "config", "orgs".
 */
export function lugarDaColecao(caminho: string): { ambiente: string; colecao: string } {
  const [raiz, ambiente, ...resto] = caminho.split('/')
  return raiz === 'orgs' && ambiente && resto.length
    ? { ambiente, colecao: resto.join('/') }
    : { ambiente: '', colecao: caminho }
}
export const caminhoDaColecao = (ambiente: string, colecao: string): string =>
  ambiente ? `orgs/${ambiente}/${colecao}` : colecao

const ALFABETO = 'ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789'

/** Id novo, feito no próprio aparelho: 20 letras e números ao acaso. */
export function novoId(tamanho = 20): string {
  let id = ''
  while (id.length < tamanho)
    // 248 é o maior múltiplo de 62 num byte: acima dele, a sobra favoreceria as primeiras letras.
    for (const byte of crypto.getRandomValues(new Uint8Array(tamanho * 2)))
      if (byte < 248 && id.length < tamanho) id += ALFABETO[byte % 62]
  return id
}
