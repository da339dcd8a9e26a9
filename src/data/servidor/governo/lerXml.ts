import { DOMParser, onErrorStopParsing } from '@xmldom/xmldom'

interface PedacoDoXml {
  readonly nodeType: number
  readonly ELEMENT_NODE: number
  readonly nextSibling: PedacoDoXml | null
}

/** Um elemento: o que dele se lê. */
export interface NoDoXml extends PedacoDoXml {
  readonly localName: string | null
  readonly textContent: string | null
  readonly firstChild: PedacoDoXml | null
  getAttribute(nome: string): string | null
}

/** A raiz do documento. Lança com um DTD, que nenhum serviço do governo usa, e com o que não é XML. */
export function lerXml(texto: string): NoDoXml {
  if (/<!DOCTYPE|<!ENTITY/i.test(texto)) throw new Error('O XML traz um DTD, e foi recusado.')
  try {
    const leitor = new DOMParser({ onError: onErrorStopParsing, locator: false })
    return leitor.parseFromString(texto.trim(), 'text/xml').documentElement!
  } catch {
    throw new Error('O que veio não é um XML legível.')
  }
}

export function filhosDe(no: NoDoXml | undefined): NoDoXml[] {
  const filhos: NoDoXml[] = []
  for (let filho = no?.firstChild; filho; filho = filho.nextSibling)
    if (filho.nodeType === filho.ELEMENT_NODE) filhos.push(filho as NoDoXml)
  return filhos
}

/** Pelo nome local e em qualquer profundidade, porque a versão das respostas varia. Não entra nos que achou. */
export const todosOsNos = (no: NoDoXml | undefined, nome: string): NoDoXml[] =>
  filhosDe(no).flatMap(filho => (filho.localName === nome ? [filho] : todosOsNos(filho, nome)))

export function primeiroNo(no: NoDoXml | undefined, nome: string): NoDoXml | undefined {
  for (const filho of filhosDe(no)) {
    const achado = filho.localName === nome ? filho : primeiroNo(filho, nome)
    if (achado) return achado
  }
}

export const textoDoNo = (no: NoDoXml | undefined, nome: string): string =>
  primeiroNo(no, nome)?.textContent?.trim() ?? ''

/** Soma em centavos, sem passar por ponto flutuante; NaN se algum não é um decimal. */
export const somaDosNos = (nos: readonly (NoDoXml | undefined)[], nome: string): number =>
  nos
    .flatMap(no => todosOsNos(no, nome))
    .reduce((soma, { textContent }) => {
      const [, sinal, reais, casas = ''] = /^(-?)(\d+)(?:[.,](\d{1,2}))?$/.exec(textContent?.trim() ?? '') ?? []
      return soma + Number(`${sinal}${reais}${casas.padEnd(2, '0')}`)
    }, 0)
