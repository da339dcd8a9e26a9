/*
 * Keeps the list of shapes with their labels and builds a new shape element for a slide. The shape
 * takes its starting place from the deck format, in thousandths of the slide's width and height,
 * and its colours from whether it sits on the brand colour. The caller chooses z and puts the
 * returned element into the deck.
 */
import { formatosDoDeck } from '../apresentacao/formatos'
import type { ChaveDoFormato, FormaDoElemento, FormaLivre, GeometriaDoElemento } from '../apresentacao/tipos'
import { novoIdDeElemento } from './operacoes'

export const formasDoEstudio: readonly { id: FormaDoElemento; nome: string }[] = [
  { id: 'retangulo', nome: 'Retângulo' },
  { id: 'elipse', nome: 'Círculo' },
  { id: 'triangulo', nome: 'Triângulo' },
  { id: 'seta', nome: 'Seta' },
  { id: 'linha', nome: 'Linha' },
  { id: 'onda', nome: 'Onda' },
  { id: 'ondaDupla', nome: 'Onda dupla' },
  { id: 'ondaLateral', nome: 'Onda lateral' },
  { id: 'diagonal', nome: 'Diagonal' },
  { id: 'canto', nome: 'Canto' },
]

const DE_DUAS_CORES: ReadonlySet<FormaDoElemento> = new Set(['ondaDupla', 'ondaLateral', 'diagonal'])
export const temDuasCores = (forma: FormaDoElemento): boolean => DE_DUAS_CORES.has(forma)

/** Enfeitam o slide por trás do que ele diz. */
const DE_FUNDO: ReadonlySet<FormaDoElemento> = new Set(['onda', 'ondaDupla', 'ondaLateral', 'diagonal', 'canto'])

type Lugar = [x: number, y: number, w: number, h: number]

function lugarDaForma(forma: FormaDoElemento, formato: ChaveDoFormato): Lugar {
  const { w, h } = formatosDoDeck[formato]
  // Width and height have different units, so equal numbers would give an oval. On a format twice
  // as wide as it is high, 160 of width needs 320 of height.
  const redondo = (largura: number) => Math.round((largura * w) / h)
  const lugares: Partial<Record<FormaDoElemento, Lugar>> = {
    linha: [300, 500, 400, 10],
    onda: [0, 780, 1000, 220],
    ondaDupla: [0, 760, 1000, 240],
    ondaLateral: [0, 0, 190, 1000],
    diagonal: [670, 640, 330, 360],
    canto: [0, 0, 130, redondo(130)],
    elipse: [420, 330, 160, redondo(160)],
  }
  // Shapes without an entry, such as the rectangle, start centred: 400 + 200 / 2 and 350 + 300 / 2
  // both give 500.
  return lugares[forma] ?? [400, 350, 200, 300]
}

/** A forma que se acabou de inserir, numa cor que se vê no fundo do slide. */
export function novaForma(
  forma: FormaDoElemento,
  formato: ChaveDoFormato,
  z: number,
  sobreAMarca: boolean,
): FormaLivre {
  const [x, y, w, h] = lugarDaForma(forma, formato)
  const geo: GeometriaDoElemento = { x, y, w, h, rot: 0 }
  const cor = sobreAMarca ? 'acento' : 'prim'
  // A line has no fill, so its colour has to go to the border, with a thickness of 4.
  const eLinha = forma === 'linha'
  const nova: FormaLivre = {
    id: novoIdDeElemento(),
    tipo: 'forma',
    forma,
    geo,
    z,
    opacidade: 100,
    travado: false,
    grupo: null,
    preenchimento: eLinha ? null : cor,
    borda: eLinha ? cor : null,
    espessura: eLinha ? 4 : 0,
    raio: 0,
  }
  // The second colour differs from the first on either background, or the two parts would merge.
  return DE_FUNDO.has(forma) ? { ...nova, cor2: sobreAMarca ? 'claro' : 'acento', atras: true } : nova
}
