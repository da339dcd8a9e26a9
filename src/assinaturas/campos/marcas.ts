/*
 * Turns marks such as "{{assinatura_1}}" into fields for the people in a list. Marks come from the
 * text of a PDF through `marcasNoTexto`, or from places already measured through
 * `camposDasMarcas`, and both give the same shape in page fractions. `marcasParaCampos` then finds
 * the person by position, enlarges the box to a usable size and sets aside marks without a person
 * and repeated fields.
 */
import type { LugarDeAssinatura } from '@/data/pdf/paginas'
import { noIntervalo } from '@/data/texto/numeros'
import { ROTULOS_DOS_CAMPOS } from '../envelope/constantes'
import type { CampoDeAssinatura, TipoDeCampo } from '../tipos'
import { acharNasLetras, type ItemDeTexto, linhasDaPagina, type VistaDaPagina } from './linhasDaPagina'
import { type Caixa, dentroDaPagina, repeteOCampo, TAMANHO_DO_CAMPO } from './medidas'

/** Quem escreve o documento diz nele onde cada um assina: "{{assinatura_1}}" é o lugar da 1ª pessoa da lista. */
export interface MarcaDeAssinatura extends Caixa {
  tipo: TipoDeCampo
  /** A posição na lista de pessoas, a partir de 1. */
  pessoa: number
  pagina: number
  /** Como está escrita no documento. */
  texto: string
}

/**
 * "rubrica" is accepted as another word for `visto`. The cast in `tipoDaMarca` relies on these
 * patterns letting through only known types.
 */
const TIPOS = [...Object.keys(ROTULOS_DOS_CAMPOS), 'rubrica'].join('|')
/**
 * "g" is for the `matchAll` in `acharNasLetras`; the pattern below goes without it, so that `exec`
 * starts from the beginning each time.
 */
const MARCA_NO_TEXTO = new RegExp(String.raw`\{\{\s*(${TIPOS})_(\d{1,2})\s*\}\}`, 'gi')
const MARCA_NO_PAPEL = new RegExp(String.raw`^(${TIPOS})_(\d{1,2})$`, 'i')

function tipoDaMarca(escrito: string): TipoDeCampo {
  const tipo = escrito.toLowerCase()
  return tipo === 'rubrica' ? 'visto' : (tipo as TipoDeCampo)
}

export const marcasNoTexto = (
  itens: readonly ItemDeTexto[],
  pagina: number,
  vista: VistaDaPagina,
): MarcaDeAssinatura[] =>
  linhasDaPagina(itens, vista).flatMap(({ letras }) =>
    acharNasLetras(letras, MARCA_NO_TEXTO).map(({ casa: [texto, tipo = '', pessoa], inicio, fim }) => {
      // The letters come from the joined line, so a mark the PDF splits into several items at the
      // same height is still found whole.
      const dela = letras.slice(inicio, fim)
      const topo = Math.min(...dela.map(letra => letra.topo))
      const base = Math.max(...dela.map(letra => letra.base))
      const esquerda = dela[0]!.x0
      const direita = dela.at(-1)!.x1
      return {
        tipo: tipoDaMarca(tipo),
        pessoa: Number(pessoa),
        pagina,
        x: noIntervalo(esquerda / vista.w, 0, 1),
        y: noIntervalo(topo / vista.h, 0, 1),
        w: Math.max((direita - esquerda) / vista.w, 0),
        h: Math.max((base - topo) / vista.h, 0),
        texto,
      }
    }),
  )

/**
 * NaN fails both comparisons, so a place with a broken measure is dropped.
 */
const ehFracao = (valor: number): boolean => valor >= 0 && valor <= 1

/** Os lugares que um papel do sistema reserva, medidos quando ele vira PDF. */
export const camposDasMarcas = (lugares: readonly LugarDeAssinatura[]): MarcaDeAssinatura[] =>
  lugares.flatMap(({ marca, pagina, x, y, w, h }) => {
    const [, tipo, pessoa] = MARCA_NO_PAPEL.exec(marca.trim()) ?? []
    if (!tipo || !Number.isInteger(pagina) || pagina < 1 || ![x, y, w, h].every(ehFracao)) return []
    // The braces are put back so that the sentences in `semPessoa` show the mark as one writes it
    // in a document.
    return [{ tipo: tipoDaMarca(tipo), pessoa: Number(pessoa), pagina, x, y, w, h, texto: `{{${tipo}_${pessoa}}}` }]
  })

export interface CamposDasMarcas {
  campos: CampoDeAssinatura[]
  /** Uma frase para cada marca de alguém que a lista não tem. */
  semPessoa: string[]
  repetidas: number
}

export function marcasParaCampos(
  marcas: readonly MarcaDeAssinatura[],
  documentoId: string,
  pessoas: readonly { id: string }[],
  camposExistentes: readonly CampoDeAssinatura[],
  novoId: () => string,
): CamposDasMarcas {
  const campos: CampoDeAssinatura[] = []
  const semPessoa: string[] = []
  let repetidas = 0
  for (const { tipo, pessoa, pagina, texto, ...marca } of marcas) {
    // A mark numbered 0 reads index -1, finds nobody and ends up in `semPessoa` like one beyond
    // the list.
    const quem = pessoas[pessoa - 1]
    if (!quem) {
      semPessoa.push(`${texto} na página ${pagina} — não há a ${pessoa}ª pessoa na lista`)
      continue
    }
    // A mark is often smaller than its field. The box keeps the mark's left edge and grows around
    // its middle: a mark 0.012 high with a field of 0.05 moves up by 0.019.
    const w = Math.max(TAMANHO_DO_CAMPO[tipo].w, marca.w)
    const h = Math.max(TAMANHO_DO_CAMPO[tipo].h, marca.h)
    const campo: CampoDeAssinatura = {
      id: novoId(),
      signatarioId: quem.id,
      documentoId,
      pagina,
      tipo,
      ...dentroDaPagina({ x: marca.x, y: marca.y + (marca.h - h) / 2, w, h }),
      rotulo: tipo === 'texto' ? `Campo ${pessoa}` : null,
      obrigatorio: true,
    }
    // Also compares with fields from this run, so the same mark read twice gives one field.
    if ([...camposExistentes, ...campos].some(outro => repeteOCampo(outro, campo))) repetidas++
    else campos.push(campo)
  }
  return { campos, semPessoa, repetidas }
}
