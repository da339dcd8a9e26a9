/*
 * Reads a proposal's texts, falling back to the house default of a block when the proposal has no
 * valid value of its own. A stored value is first checked against the block's form and cut to its
 * limits, then its fields are filled, and last it is turned into plain text or HTML. Nothing is
 * cached: each call of a reader repeats that path.
 */
import { ehMapa } from '@nuvem/comum/valores'
import { textoEmHtml } from '@/data/papel/html'
import { blocoDoTexto, MAX_ITENS_DO_BLOCO, MAX_MARCA_DO_PAR, MAX_TEXTO_DO_BLOCO, MAX_TITULO_DO_PAR } from './blocos'
import { preencherCampos } from './campos'
import type { BlocoDeTexto, ParDoBloco, TextosDaProposta, TextosPorBloco, ValorDoBloco } from './tipos'

/**
 * Removes only closed pairs on one line, so "**Para** Solar" gives "Para Solar" while a lone "**"
 * stays.
 */
export const textoPuro = (texto: string): string => texto.replace(/\*\*([^*\r\n]+)\*\*/g, '$1')

const textoAte = (valor: unknown, maximo: number): string => (typeof valor === 'string' ? valor.slice(0, maximo) : '')

function limparPar(valor: Record<string, unknown>, comMarca: boolean): ParDoBloco {
  const par: ParDoBloco = {
    titulo: textoAte(valor.titulo, MAX_TITULO_DO_PAR),
    texto: textoAte(valor.texto, MAX_TEXTO_DO_BLOCO),
  }
  if (comMarca) par.marca = textoAte(valor.marca, MAX_MARCA_DO_PAR)
  return par
}

/** O valor na forma e nos limites do bloco; nada, se não tem a forma dele. */
export function limparValorDoBloco(bloco: BlocoDeTexto, valor: unknown): ValorDoBloco | undefined {
  // An empty string is a valid text and is returned as such, not as undefined.
  if (bloco.forma === 'texto') return typeof valor === 'string' ? valor.slice(0, MAX_TEXTO_DO_BLOCO) : undefined
  if (!Array.isArray(valor)) return undefined
  // The cut comes before blanks are filtered out, so blank entries use up places in the limit.
  const itens: unknown[] = valor.slice(0, MAX_ITENS_DO_BLOCO)
  if (bloco.forma === 'lista') return itens.map(item => textoAte(item, MAX_TEXTO_DO_BLOCO)).filter(item => item.trim())
  // The third label is the one for marca; with two labels or fewer a stored marca is dropped.
  const comMarca = (bloco.rotulos?.length ?? 0) > 2
  return itens
    .filter(ehMapa)
    .map(item => limparPar(item, comMarca))
    .filter(({ titulo, texto }) => titulo.trim() || texto.trim())
}

/** `textos` e `ocultos` são os da proposta; o bloco que ela não reescreveu vale o texto da casa. */
export function textosDaProposta(
  textos: TextosPorBloco | null | undefined,
  ocultos: readonly string[] | null | undefined,
  valores: Readonly<Record<string, string>>,
): TextosDaProposta {
  const proprio = (id: string): ValorDoBloco | undefined => {
    const bloco = blocoDoTexto(id)
    return bloco && textos && Object.hasOwn(textos, id) ? limparValorDoBloco(bloco, textos[id]) : undefined
  }
  // The form check is what makes the casts in the readers below hold. With ?? an own text of "" or
  // an own list emptied by cleaning still wins over the default.
  const valorDe = (id: string, forma: BlocoDeTexto['forma']): ValorDoBloco | undefined => {
    const bloco = blocoDoTexto(id)
    return bloco?.forma === forma ? (proprio(id) ?? bloco.padrao) : undefined
  }
  const preencher = (texto: string) => preencherCampos(texto, valores)
  // Filling precedes the conversion to plain text or HTML, so field values get the same treatment
  // of bold and escaping as the text around them.
  const texto = (id: string) => preencher((valorDe(id, 'texto') as string | undefined) ?? '')
  return {
    tem: id => proprio(id) !== undefined,
    // Hiding does not blank the other readers; the caller has to ask for it separately.
    oculto: id => ocultos?.includes(id) ?? false,
    puro: id => textoPuro(texto(id)),
    html: id => textoEmHtml(texto(id)),
    lista: id => ((valorDe(id, 'lista') as string[] | undefined) ?? []).map(preencher),
    pares: id =>
      ((valorDe(id, 'pares') as ParDoBloco[] | undefined) ?? []).map(par => {
        const preenchido: ParDoBloco = { titulo: preencher(par.titulo), texto: preencher(par.texto) }
        if (par.marca) preenchido.marca = preencher(par.marca)
        return preenchido
      }),
  }
}
