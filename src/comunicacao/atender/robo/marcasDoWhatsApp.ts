/**
 * Splits a message into consecutive pieces, in reading order, so the screen can style the marked
 * ones.
 */
export interface PedacoDeTexto {
  texto: string
  marca?: 'negrito' | 'italico'
}

const MARCADO = /\*([^*\n]+)\*|_([^_\n]+)_/g

/** O texto como o WhatsApp o mostra: "*negrito*" e "_itálico_", sem os sinais. */
export function marcasDoWhatsApp(texto: string): PedacoDeTexto[] {
  const pedacos: PedacoDeTexto[] = []
  let fim = 0
  for (const achado of texto.matchAll(MARCADO)) {
    const [inteiro, negrito, italico] = achado
    // The plain text before a mark is kept; two marks side by side leave no empty piece between
    // them.
    if (achado.index > fim) pedacos.push({ texto: texto.slice(fim, achado.index) })
    pedacos.push(negrito ? { texto: negrito, marca: 'negrito' } : { texto: italico!, marca: 'italico' })
    fim = achado.index + inteiro.length
  }
  if (fim < texto.length) pedacos.push({ texto: texto.slice(fim) })
  return pedacos
}
