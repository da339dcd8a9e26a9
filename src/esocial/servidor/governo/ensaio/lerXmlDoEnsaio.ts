import type { NoDoXml } from '@/data/servidor/governo/lerXml'

const PEDACOS = /<(\/?)(?:\w+:)?(\w+)((?:\s+[\w:]+="[^"]*")*)\s*(\/?)>|([^<]+)/g
const SINAIS: Readonly<Record<string, string>> = { '&lt;': '<', '&gt;': '>', '&quot;': '"', '&amp;': '&' }
const semEscapes = (texto: string) => texto.replace(/&(?:lt|gt|quot|amp);/g, sinal => SINAIS[sinal]!)

class No implements NoDoXml {
  readonly ELEMENT_NODE = 1
  readonly nodeType = 1
  firstChild: No | null = null
  nextSibling: No | null = null
  texto = ''
  #ultimo: No | null = null

  constructor(
    readonly localName: string,
    readonly atributos: string,
  ) {}

  juntar(filho: No): No {
    if (this.#ultimo) this.#ultimo.nextSibling = filho
    else this.firstChild = filho
    this.#ultimo = filho
    return filho
  }

  get textContent(): string {
    let tudo = this.texto
    for (let filho = this.firstChild; filho; filho = filho.nextSibling) tudo += filho.textContent
    return tudo
  }

  getAttribute(nome: string): string | null {
    const achado = new RegExp(`\\s${nome}="([^"]*)"`).exec(this.atributos)
    return achado && semEscapes(achado[1]!)
  }
}

/**
 * Lê depressa o que `textoDoXml` escreveu, sempre bem fechado e sem comentários. Os exemplos são milhares de eventos, e o leitor a
 * sério, que não se fia no que vem de fora, levaria mais tempo do que tudo o resto.
 */
export function lerXmlDoEnsaio(texto: string): NoDoXml {
  const documento = new No('', '')
  const abertos = [documento]
  for (const [, fecha, nome, atributos = '', soEle, escrito] of texto.matchAll(PEDACOS)) {
    const dentroDe = abertos.at(-1)!
    if (escrito !== undefined) dentroDe.texto += semEscapes(escrito)
    else if (fecha) abertos.pop()
    else {
      const no = dentroDe.juntar(new No(nome!, atributos))
      if (!soEle) abertos.push(no)
    }
  }
  return documento.firstChild!
}
