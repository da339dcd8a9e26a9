/**
 * Splits the plain text of a question into a short title and a message, and breaks a message into
 * paragraphs and lists. The two functions share no state, so the message from the first can go
 * straight into the second. Blank text gives empty strings and no blocks.
 */
const TITULO_MAXIMO = 90
/**
 * Eight characters must come before the mark, so an opening "Sr." does not end the title, and
 * neither does the point in "1.500", with no space after it.
 */
const PRIMEIRA_FRASE = /^.{8,90}?[?.!:](?=\s|$)/

const semPontoFinal = (titulo: string) => titulo.trim().replace(/[.:]$/, '')

export function separarTituloDaPergunta(texto: string): { titulo: string; mensagem: string } {
  const inteiro = texto.trim()
  const linha = inteiro.split('\n', 1)[0] ?? ''
  const frase = PRIMEIRA_FRASE.exec(linha)?.[0]

  if (frase && frase.length < linha.length)
    return { titulo: semPontoFinal(frase), mensagem: inteiro.slice(frase.length).trim() }
  if (linha.length <= TITULO_MAXIMO)
    return { titulo: semPontoFinal(linha), mensagem: inteiro.slice(linha.length).trim() }
  return { titulo: 'Confirme para continuar', mensagem: inteiro }
}

export type BlocoDeTexto = { tipo: 'paragrafo'; texto: string } | { tipo: 'lista'; itens: string[] }

const MARCADOR = /^[•\-–*]\s+/

/** Parágrafos e listas de uma mensagem escrita em linhas. */
export function blocosDoTexto(texto: string): BlocoDeTexto[] {
  const blocos: BlocoDeTexto[] = []
  let aberto: BlocoDeTexto | undefined
  const abrir = <B extends BlocoDeTexto>(bloco: B): B => {
    blocos.push(bloco)
    aberto = bloco
    return bloco
  }

  for (const linha of texto.split('\n').map(linha => linha.trim())) {
    // A blank line closes the open block: "a", "b" give one paragraph "a b", but "a", "", "b" give
    // two.
    if (!linha) aberto = undefined
    else if (MARCADOR.test(linha)) {
      const lista = aberto?.tipo === 'lista' ? aberto : abrir({ tipo: 'lista', itens: [] })
      lista.itens.push(linha.replace(MARCADOR, ''))
    } else if (aberto?.tipo === 'paragrafo') aberto.texto += ` ${linha}`
    else abrir({ tipo: 'paragrafo', texto: linha })
  }
  return blocos
}
