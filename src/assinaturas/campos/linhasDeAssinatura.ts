/*
 * Finds the places to sign in a page's text: long runs of underscores, dots or dashes that have a
 * label. `linhasDeAssinaturaDaPagina` splits each text line into pieces wherever there is a wide
 * gap, looks for runs inside each piece, and seeks the label beside the run, then below it, then
 * above it. A run that is too short, sits in running text or has no label gives nothing. Measures
 * stay in the units of the view, with `base` growing downwards, and become page fractions only in
 * the result.
 */
import { normalizarTexto } from '@/data/texto/basico'
import {
  acharNasLetras,
  type ItemDeTexto,
  type Letra,
  type LinhaDaPagina,
  linhasDaPagina,
  naoEhEspaco,
  textoDasLetras,
  type VistaDaPagina,
} from './linhasDaPagina'

export interface TrechoDaLinha {
  letras: Letra[]
  texto: string
  esq: number
  dir: number
}

export interface RotuloClassificado {
  tipo: 'assinatura' | 'visto'
  tipoDoRotulo: 'testemunha' | 'papel' | 'generico'
  /** O da testemunha, quando o rótulo o diz. */
  numero: number | null
}

/** Uma linha de assinatura achada na página, em frações dela. */
export interface LugarDeLinha extends RotuloClassificado {
  pagina: number
  x0: number
  x1: number
  base: number
  alt: number
  /** Até o texto mais próximo acima do risco. */
  livreAcima: number
  rotulo: string
}

/**
 * The "g" is required: `acharNasLetras` uses `matchAll`, which throws without it.
 */
const RISCO = /_{5,}|\.{8,}|…{3,}|-{6,}|–{4,}|—{3,}/g
/**
 * This and the next are fractions of the page width: on a page 600 wide, a run shorter than 72 is
 * ignored.
 */
const MENOR_RISCO = 0.12
const FOLGA_DO_ROTULO = 0.05
/** Em alturas de linha. */
const OUTRA_LINHA = 0.2
const PERTO = 2.4
const VAO_ENTRE_TRECHOS = 0.8
const ESPACO_LARGO = 1.2

const MAXIMO_DO_ROTULO = 60
const MAXIMO_DO_ROTULO_AO_LADO = 40

const PAPEIS =
  /\b(?:assinaturas?|ass|assinad[oa]|contratante|contratad[oa]|colaborador(?:a)?|empregad[oa]|empregador(?:a)?|funcionari[oa]|trabalhador(?:a)?|responsavel|representante|locador(?:a)?|locatari[oa]|comprador(?:a)?|vendedor(?:a)?|declarante|outorgante|outorgad[oa]|cedente|cessionari[oa]|alun[oa]|prestador(?:a)?|tomador(?:a)?|fiador(?:a)?|avalista|soci[oa]|diretor(?:a)?|gerente|testemunhas?|rubrica|visto|ciente|de acordo)\b/
/**
 * "testemunha 2" and "testemunha n. 2" give the number 2; "testemunhas" alone matches without a
 * number.
 */
const TESTEMUNHA = /\btestemunhas?\b(?:\s*(?:n[º°o.]?\s*)?(\d{1,2})\b)?/
const VISTO = /\b(?:rubrica|visto)\b/

export const textoDobrado = (texto: string): string => normalizarTexto(texto).replace(/\s+/g, ' ').trim()
const temPapel = (texto: string): boolean => PAPEIS.test(textoDobrado(texto))
const letrasENumeros = (texto: string): number => texto.match(/[\p{L}\p{N}]/gu)?.length ?? 0

/**
 * A colon may end a label but not have text after it: "Nome:" passes and "CPF: 123" does not, as
 * that is data rather than a label.
 */
const pareceRotulo = (texto: string): boolean =>
  letrasENumeros(texto) >= 2 && texto.length <= MAXIMO_DO_ROTULO && !texto.includes('_') && !/:./.test(texto)

function classificarRotulo(rotulo: string): RotuloClassificado {
  const dobrado = textoDobrado(rotulo)
  // Tested first because the word is also in `PAPEIS`: a label that has both "visto" and
  // "testemunha" counts as a witness's signature.
  const testemunha = TESTEMUNHA.exec(dobrado)
  if (testemunha)
    return {
      tipo: 'assinatura',
      tipoDoRotulo: 'testemunha',
      numero: testemunha[1] ? Number(testemunha[1]) : null,
    }
  return {
    tipo: VISTO.test(dobrado) ? 'visto' : 'assinatura',
    tipoDoRotulo: PAPEIS.test(dobrado) ? 'papel' : 'generico',
    numero: null,
  }
}

function trechoDe(letras: readonly Letra[]): TrechoDaLinha[] {
  // With nothing but spaces both searches give -1, and `slice(-1, 0)` is empty, so the piece
  // disappears.
  const aparado = letras.slice(letras.findIndex(naoEhEspaco), letras.findLastIndex(naoEhEspaco) + 1)
  const [primeira] = aparado
  if (!primeira) return []
  return [{ letras: aparado, texto: textoDasLetras(aparado), esq: primeira.x0, dir: aparado.at(-1)!.x1 }]
}

/** Duas assinaturas lado a lado são uma linha só para o PDF; o vão entre elas é que as separa. */
function trechosDaLinha({ letras, alt }: Pick<LinhaDaPagina, 'letras' | 'alt'>): TrechoDaLinha[] {
  // The last list is the open piece. `fechar` starts another only if that one has letters, so
  // repeated gaps do not pile up empty pieces.
  const trechos: Letra[][] = [[]]
  let espacos = 0
  const fechar = () => {
    if (trechos.at(-1)?.length) trechos.push([])
  }
  for (const letra of letras) {
    const anterior = trechos.at(-1)?.at(-1)
    // Covers gaps made by position alone, with no space character between the two letters.
    if (anterior && letra.x0 - anterior.x1 > VAO_ENTRE_TRECHOS * alt) {
      fechar()
      espacos = 0
    }
    // One very wide space or two in a row also end a piece. The first of the two has already been
    // added by then, and `trechoDe` trims it off.
    if (naoEhEspaco(letra)) espacos = 0
    else if (letra.x1 - letra.x0 > ESPACO_LARGO * alt) {
      fechar()
      espacos = 0
      continue
    } else if (++espacos >= 2) {
      fechar()
      continue
    }
    trechos.at(-1)!.push(letra)
  }
  return trechos.flatMap(trechoDe)
}

interface Risco {
  x0: number
  x1: number
}

interface LinhaComTrechos extends LinhaDaPagina {
  trechos: TrechoDaLinha[]
}

/**
 * True if the middle of the text falls within the run, widened by `folga`, or if they share half
 * of the shorter one. With a run from 0 to 100 and text from 40 to 300, the middle is 170, but the
 * 60 in common reach the 50 needed.
 */
function acompanhaORisco({ esq, dir }: TrechoDaLinha, { x0, x1 }: Risco, folga: number): boolean {
  const centro = (esq + dir) / 2
  if (centro >= x0 - folga && centro <= x1 + folga) return true
  const comum = Math.min(dir, x1) - Math.max(esq, x0)
  return comum > 0 && comum >= Math.min(dir - esq, x1 - x0) / 2
}

/**
 * Expects the nearest lines first. The first piece aligned with the run decides: if it is no label
 * the answer is empty, so a label further off, past other text, is not taken.
 */
function rotuloPerto(candidatas: readonly LinhaComTrechos[], risco: Risco, folga: number): string {
  for (const { trechos } of candidatas) {
    const trecho = trechos.find(candidato => acompanhaORisco(candidato, risco, folga))
    if (trecho) return pareceRotulo(trecho.texto) && !trecho.texto.match(RISCO) ? trecho.texto : ''
  }
  return ''
}

const estaAcima = (outra: LinhaDaPagina, { base, alt }: LinhaDaPagina): boolean => base - outra.base > OUTRA_LINHA * alt

function rotuloAbaixoOuAcima(linha: LinhaComTrechos, linhas: readonly LinhaComTrechos[], risco: Risco, folga: number) {
  const { base, alt, topo } = linha
  // Uses the taller of the two lines: heights of 10 and 12 give a reach of 28.8.
  const alcance = (outra: LinhaDaPagina) => PERTO * Math.max(alt, outra.alt)
  const abaixo = linhas
    .filter(outra => outra.base - base > OUTRA_LINHA * alt && outra.topo - base <= alcance(outra))
    .sort((a, b) => a.base - b.base)
  const doDeBaixo = rotuloPerto(abaixo, risco, folga)
  if (doDeBaixo) return doDeBaixo
  const acima = linhas
    .filter(outra => estaAcima(outra, linha) && topo - outra.base <= alcance(outra))
    .sort((a, b) => b.base - a.base)
  const doDeCima = rotuloPerto(acima, risco, folga)
  // Text above is often just the end of the body, so it needs a role word; below, anything that
  // looks like a label will do, such as a person's name.
  return temPapel(doDeCima) ? doDeCima : ''
}

/** O que está escrito antes do risco; nulo quando ele é uma lacuna do texto corrido, e não um lugar de assinar. */
function rotuloAoLado(antes: string, depois: string): string | null {
  // "Contratante: ____" gives "Contratante", without the colon.
  if (antes && antes.length <= MAXIMO_DO_ROTULO_AO_LADO && temPapel(antes)) return antes.replace(/[\s:–—-]+$/, '')
  // Empty means nothing of note beside the run, so the caller looks below and above; null makes it
  // drop the run. Up to two letters or digits are tolerated.
  return letrasENumeros(antes + depois) <= 2 ? '' : null
}

function livreAcimaDoRisco(linha: LinhaDaPagina, linhas: readonly LinhaDaPagina[], { x0, x1 }: Risco): number {
  const bases = linhas
    .filter(
      outra =>
        estaAcima(outra, linha) && outra.letras.some(letra => naoEhEspaco(letra) && letra.x1 > x0 && letra.x0 < x1),
    )
    .map(({ base }) => base)
  // Only text that crosses the run's width counts. With none above, the free space goes up to the
  // top of the page.
  return Math.max(linha.base - Math.max(0, ...bases), 0)
}

export function linhasDeAssinaturaDaPagina(
  itens: readonly ItemDeTexto[],
  pagina: number,
  vista: VistaDaPagina,
): LugarDeLinha[] {
  const linhas = linhasDaPagina(itens, vista)
    .filter(({ letras }) => letras.some(naoEhEspaco))
    .map(linha => ({ ...linha, trechos: trechosDaLinha(linha) }))
  const folga = FOLGA_DO_ROTULO * vista.w

  return linhas.flatMap(linha =>
    linha.trechos.flatMap(({ letras }) => {
      const achados = acharNasLetras(letras, RISCO)
      return achados.flatMap(({ inicio, fim }, i): LugarDeLinha[] => {
        const risco = { x0: letras[inicio]!.x0, x1: letras[fim - 1]!.x1 }
        if (risco.x1 - risco.x0 < MENOR_RISCO * vista.w) return []
        // Each run sees only the text between its neighbours, so in "Contratante ____ Contratada
        // ____" the second does not take the first one's label.
        const antes = textoDasLetras(letras.slice(achados[i - 1]?.fim ?? 0, inicio)).trim()
        const depois = textoDasLetras(letras.slice(fim, achados[i + 1]?.inicio)).trim()
        const aoLado = rotuloAoLado(antes, depois)
        if (aoLado === null) return []
        const rotulo = aoLado || rotuloAbaixoOuAcima(linha, linhas, risco, folga)
        if (!rotulo) return []
        return [
          {
            pagina,
            x0: risco.x0 / vista.w,
            x1: risco.x1 / vista.w,
            base: linha.base / vista.h,
            alt: linha.alt / vista.h,
            livreAcima: livreAcimaDoRisco(linha, linhas, risco) / vista.h,
            rotulo,
            ...classificarRotulo(rotulo),
          },
        ]
      })
    }),
  )
}
