interface Regra {
  cabeca: string
  corpo: string
}

/**
 * Quoted strings match whole, so a brace or semicolon inside one is never counted.
 */
const TEXTO_OU_SINAL = /"(?:\\.|[^"\\])*"|'(?:\\.|[^'\\])*'|[{};]/g

function regrasDoTopo(css: string): Regra[] {
  const regras: Regra[] = []
  // `fundo` is the brace depth, `inicio` where the current rule's head begins and `abertura` where
  // its body opens.
  let [fundo, inicio, abertura] = [0, 0, 0]
  for (const { 0: sinal, index } of css.matchAll(TEXTO_OU_SINAL)) {
    if (sinal === '{' && fundo++ === 0) abertura = index
    else if (sinal === '}' && fundo > 0 && --fundo === 0)
      regras.push({ cabeca: css.slice(inicio, abertura).trim(), corpo: css.slice(abertura + 1, index) })
    if (!fundo && (sinal === '}' || sinal === ';')) inicio = index + 1
  }
  return regras
}

/** A vírgula de dentro de ":is(a, b)" não separa seletores. */
const ENTRE_SELETORES = /,(?![^(]*\))/
/**
 * "html body .a" becomes ".a", but "body-x" is left alone.
 */
const RAIZ = /^(?:(?:html|body)(?![\w-])\s*)+/

const escopar = (seletor: string, escopo: string): string => `${escopo} ${seletor.trim().replace(RAIZ, '')}`.trim()

/** A folha de estilo de uma página inteira, presa a um trecho de outra. */
export const escoparCss = (css: string, escopo: string): string =>
  regrasDoTopo(css.replace(/\/\*[\s\S]*?\*\//g, ''))
    .flatMap(({ cabeca, corpo }) => {
      if (/^@media\b/i.test(cabeca)) return `${cabeca}{${escoparCss(corpo, escopo)}}`
      if (cabeca.startsWith('@')) return []
      // "html, body" reduces to the scope twice; the set writes it once.
      const seletores = new Set(cabeca.split(ENTRE_SELETORES).map(seletor => escopar(seletor, escopo)))
      return `${[...seletores].join(', ')}{${corpo}}`
    })
    .join('\n')
