/*
 * Builds one self-contained HTML page from documents that share a model. The id selects the
 * design, the first document sets the colour, and the design's paging function draws the body. An
 * extra step can add the print call to the finished page.
 */
import { corSobre } from '@/data/papel/faixas'
import { escaparHtml, partirPalavrasCompridas } from '@/data/papel/html'
import { ehCorDaMarca } from '@/data/ui/cor'
import { type DocumentoDePagamento, tituloDoDocumento } from '../documento'
import { estiloDoContracheque } from './estilo'
import { competenciaDoDocumento, type OpcoesDoContracheque } from './formatos'
import { EM_PAISAGEM, modeloDeContracheque } from './modelos'

export const COR_NEUTRA = '#334155'

/** Uma página completa e sem script, com todos os documentos no mesmo modelo. */
export function renderizarContracheques(
  id: string,
  docs: readonly DocumentoDePagamento[],
  opcoes: OpcoesDoContracheque = {},
): string {
  const modelo = modeloDeContracheque(id)
  // Fails loudly instead of falling back, so callers resolve the id first, as acharModelo does.
  if (!modelo) throw new Error(`modelo de contracheque desconhecido: ${id}`)
  // The whole page takes the first document's colour, so companies with different colours need
  // separate calls. An empty list is accepted and gets COR_NEUTRA.
  const [primeiro] = docs
  const cor = ehCorDaMarca(primeiro?.empresa.cor) ? primeiro.empresa.cor : COR_NEUTRA
  // Three documents in classico give "Clássico — 3 contracheque(s)".
  const titulo =
    primeiro && docs.length === 1
      ? [tituloDoDocumento(primeiro), competenciaDoDocumento(primeiro), primeiro.pessoa.nome]
      : [modelo.nome, `${docs.length} contracheque(s)`]
  // The extra CSS comes after the base stylesheet so that it wins between rules of equal weight.
  return `<!doctype html>
<html lang="pt-BR"><head><meta charset="utf-8"/><meta name="viewport" content="width=device-width,initial-scale=1"/>
<title>${escaparHtml(titulo.join(' — '))}</title>
<style>${estiloDoContracheque(cor, corSobre(cor), modelo.formato === EM_PAISAGEM)}
${(opcoes.cssExtra ?? '').replaceAll('<', '')}</style></head>
<body>${partirPalavrasCompridas(modelo.paginar(docs, opcoes))}</body></html>`
}

/** A página que, aberta por `abrirPapel`, já chama a impressora. */
export const paraImprimir = (html: string): string => html.replace('</body>', '<script>window.print()</script></body>')
