/*
 * Builds the HTML of a paper to be signed from a text template. `montarPapelDoTexto` fills the
 * fields of title and body, splits the body into paragraphs and adds a numbered place for each
 * person who signs. It also returns the filled title and the fields without a value, each listed
 * once even if both texts use it.
 */
import { lugaresDeAssinatura } from '@/data/papel/blocos'
import { montarPapel } from '@/data/papel/documentoLayout'
import { textoEmHtml } from '@/data/papel/html'
import type { MarcaDoPapel } from '@/data/papel/layouts'
import { contaComoSignatario } from '../envelope/situacao'
import type { ModeloDeAssinatura, PapelDoSignatario } from '../tipos'
import { preencherCamposDoTexto } from './camposDoTexto'

interface QuemAssina {
  nome: string
  /** O papel dela no modelo, como "Colaborador". */
  rotulo: string
  papel: PapelDoSignatario
}

interface Pedido {
  texto: NonNullable<ModeloDeAssinatura['texto']>
  modo: ModeloDeAssinatura['modo']
  /**
   * Keys must be in lower case, since the fields are lowered before the lookup; a blank value
   * counts as missing.
   */
  valores: Readonly<Record<string, string | undefined>>
  marca: MarcaDoPapel
  signatarios: readonly QuemAssina[]
}

const ESTILO = '.texto p{margin:0 0 3.5mm;font-size:10.5pt;line-height:1.55;text-align:justify;overflow-wrap:anywhere}'

/**
 * A blank line, even with spaces in it, starts a new paragraph and further ones are swallowed; a
 * single line break stays inside its paragraph.
 */
const PARAGRAFOS = /(?:\r\n?|\n)[^\S\r\n]*(?:\r\n?|\n)\s*/

/**
 * O papel de um modelo de texto. No pé fica o lugar de cada pessoa, na ordem da lista: `pdfDoDocumentoComLugares` mede-os, e
 * `camposDasMarcas` faz deles os campos.
 */
export function montarPapelDoTexto({ texto, modo, valores, marca, signatarios }: Pedido): {
  html: string
  titulo: string
  faltaram: string[]
} {
  const titulo = preencherCamposDoTexto(texto.titulo.trim(), valores)
  // Filled before the split and before `textoEmHtml`, so values are converted along with the text
  // and a blank line inside one also starts a paragraph.
  const corpo = preencherCamposDoTexto(texto.corpo.trim(), valores)
  const paragrafos = corpo.texto.split(PARAGRAFOS).map(paragrafo => `<p>${textoEmHtml(paragrafo)}</p>`)
  // Numbered after the filter: whoever turns the marks into fields must use a list of people
  // filtered and ordered the same way, or places go to the wrong person.
  const lugares = signatarios.filter(contaComoSignatario).map(({ nome, rotulo }, i) => ({
    marca: `assinatura_${i + 1}`,
    nome: nome.trim() || rotulo,
    dica: [nome.trim() && rotulo, modo === 'ciencia' && 'ciente'].filter(Boolean).join(' — '),
  }))
  return {
    html: montarPapel({
      relatorio: 'documento-para-assinar',
      marca,
      titulo: titulo.texto,
      corpo: `<div class="texto">${paragrafos.join('')}</div>${lugaresDeAssinatura(lugares)}`,
      estiloExtra: ESTILO,
    }),
    titulo: titulo.texto,
    faltaram: [...new Set([...titulo.faltaram, ...corpo.faltaram])],
  }
}
