/*
 * Builds, stacks, swaps, duplicates and names the elements of a badge model. Positions and sizes
 * are percentages of the card, x and width of its width, y and height of its height, so a shape
 * that must look square needs the card's ratio. The order of `campos` is the stack, with the last
 * element on top. The functions that change a model leave the one they receive untouched and
 * return another; moving or swapping with nothing to do returns the same object.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { type ChaveDoCampo, campoDoCatalogo } from '../modelo/catalogoDeCampos'
import { normalizarElemento } from '../modelo/normalizarModelo'
import type { ElementoDoCracha, Face, Forma, ModeloDeCracha } from '../tipos'

export type PedidoDeElemento =
  | { tipo: 'forma'; forma: Forma }
  /** `proporcao`: a altura da imagem dividida pela largura. */
  | { tipo: 'imagem'; imagemUrl: string; proporcao: number }
  | { tipo: 'campo'; campo: ChaveDoCampo }

type Parcial = Partial<ElementoDoCracha>

const caixa = (x: number, y: number, largura: number, altura: number) => ({ x, y, largura, altura })
/**
 * Centres horizontally by deriving x from the width: 30 wide gives x 35 and ends at 65.
 */
const noMeio = (largura: number, y: number, altura: number) => caixa(50 - largura / 2, y, largura, altura)

const idNovo = () => `e${novoId(8)}`

/**
 * Only the ellipse uses `quadrado`, to come out as a circle. On a card 50 mm by 100 mm `quadrado`
 * is 2: 44% of the width and 22% of the height are both 22 mm.
 */
function medidasDaForma(forma: Forma, quadrado: number): Parcial {
  switch (forma) {
    case 'retangulo':
      return caixa(0, 0, 100, 18)
    case 'elipse':
      return noMeio(22 * quadrado, 40, 22)
    case 'linha':
      return { ...caixa(10, 50, 80, 2), espessuraBorda: 0.6 }
    case 'onda':
      return { ...caixa(0, 0, 100, 26), amplitude: 40, ondas: 1.5 }
    case 'diagonal':
      return { ...caixa(0, 0, 100, 30), amplitude: 45 }
  }
}

/**
 * Fields with a drawing of their own return from the switch; whatever is left is laid out as a
 * line of text.
 */
function doCampo(chave: ChaveDoCampo, quadrado: number): Parcial {
  const { desenho, comRotulo, rotuloCurto, ajustado } = campoDoCatalogo(chave)
  switch (desenho) {
    case 'foto':
      // Three by four in millimetres: on a 50 by 100 mm card the width is 45%, or 22.5 mm, against
      // a height of 30 mm.
      return { ...noMeio(30 * 0.75 * quadrado, 20, 30), raio: 1 }
    case 'qr':
      return noMeio(16 * quadrado, 70, 16)
    case 'assinatura':
      return caixa(25, 80, 50, 10)
    case 'logo':
      return caixa(35, 4, 30, 12)
  }
  const linha = { ...caixa(10, 45, 80, 6), tamanho: 3 }
  // Free text leaves before the label and `ajustar` are set, and starts with words to be replaced.
  if (chave === 'texto') return { ...linha, conteudo: 'Escreva aqui' }
  const ehNome = chave === 'nome' || chave === 'nomeGuerra'
  // The order of the spreads matters: a name overrides the height 6 and size 3 of `linha` with 8
  // and 4.2. A false condition spreads nothing.
  return {
    ...linha,
    ...(ehNome && { altura: 8, tamanho: 4.2, peso: 700 }),
    ...(comRotulo && { comRotulo, rotulo: rotuloCurto }),
    ajustar: !!ajustado,
  }
}

/** Um elemento novo, no lugar e do tamanho que costumam servir. */
export function novoElemento(
  { larguraMm, alturaMm }: ModeloDeCracha,
  face: Face,
  pedido: PedidoDeElemento,
  cor: string,
): ElementoDoCracha {
  // A largura, em porcentagem, de um lado tão comprido quanto 1% da altura.
  const quadrado = alturaMm / larguraMm
  const comum = { id: idNovo(), face }
  const montar = (): Parcial => {
    if (pedido.tipo === 'forma') return { ...pedido, ...medidasDaForma(pedido.forma, quadrado), preenchimento: cor }
    if (pedido.tipo === 'imagem') {
      // Height that keeps the image's proportion at 40% of the width: on a 50 by 100 mm card,
      // `proporcao` 0.5 gives 10%, so 20 mm by 10 mm. Very flat or tall images stop at 2 or 90,
      // and y is taken from the limited height to stay centred.
      const altura = Math.min(90, Math.max(2, (40 / quadrado) * pedido.proporcao))
      return { tipo: 'imagem', imagemUrl: pedido.imagemUrl, ...caixa(30, 50 - altura / 2, 40, altura) }
    }
    const { campo } = pedido
    const letra: Parcial = { cor: '#0f172a', fonte: 'inter', peso: 500, alinhamento: 'centro' }
    // `doCampo` is spread after `letra`, so the weight 700 of a name replaces 500.
    return { tipo: 'campo', campo, ...letra, ...doCampo(campo, quadrado) }
  }
  // The `!` means that whatever `montar` builds must be something `normalizarElemento` accepts.
  return normalizarElemento({ ...comum, ...montar() }, 0)!
}

export type Camada = 'topo' | 'fundo' | 'frente' | 'tras'

/** "frente" e "tras" trocam de lugar com o vizinho da mesma face. */
export function moverNaPilha(modelo: ModeloDeCracha, id: string, para: Camada): ModeloDeCracha {
  const { campos } = modelo
  const lugar = campos.findIndex(campo => campo.id === id)
  const este = campos[lugar]
  // An unknown id gives index -1, hence no element, and the model goes back as it came.
  if (!este) return modelo
  const outros = campos.filter(campo => campo !== este)
  if (para === 'topo') return { ...modelo, campos: [...outros, este] }
  if (para === 'fundo') return { ...modelo, campos: [este, ...outros] }
  // Elements of the other face may lie between two neighbours, so the neighbour is sought within
  // the face alone: in a, v, b with v on the back, bringing a forward gives b, v, a.
  const daFace = campos.filter(({ face }) => face === este.face)
  // Past either end of the face there is no neighbour, and nothing moves.
  const vizinho = daFace[daFace.indexOf(este) + (para === 'frente' ? 1 : -1)]
  if (!vizinho) return modelo
  // Each id points to the other element, so the map below puts each in the other's slot and leaves
  // the rest in place.
  const trocados: Record<string, ElementoDoCracha> = { [este.id]: vizinho, [vizinho.id]: este }
  return { ...modelo, campos: campos.map(campo => trocados[campo.id] ?? campo) }
}

const ehTexto = ({ tipo, campo }: ElementoDoCracha) =>
  tipo === 'campo' && !!campo && campoDoCatalogo(campo).desenho === 'texto'

export const podeTrocarDeCampo = ehTexto

/** Uma caixa de texto passa a mostrar outro campo, com a mesma letra e no mesmo lugar. */
export function trocarCampo(modelo: ModeloDeCracha, id: string, chave: ChaveDoCampo): ModeloDeCracha {
  const elemento = modelo.campos.find(campo => campo.id === id)
  const { desenho, ajustado } = campoDoCatalogo(chave)
  if (!elemento || !ehTexto(elemento) || desenho !== 'texto' || elemento.campo === chave) return modelo
  // Label and content belong to the old field and are taken out here; the content returns only
  // when the new field is free text.
  const { rotulo: _, conteudo = '', ...resto } = elemento
  const trocado: ElementoDoCracha = {
    ...resto,
    campo: chave,
    ajustar: elemento.ajustar || !!ajustado,
    ...(chave === 'texto' && { conteudo, comRotulo: false }),
  }
  return trocarElemento(modelo, id, () => trocado)
}

/**
 * The result is a new model even when no id matches, and `useEstudio` compares models by reference
 * to know what is unsaved.
 */
export const trocarElemento = (
  modelo: ModeloDeCracha,
  id: string,
  mudanca: (elemento: ElementoDoCracha) => ElementoDoCracha,
): ModeloDeCracha => ({
  ...modelo,
  campos: modelo.campos.map(campo => (campo.id === id ? mudanca(campo) : campo)),
})

/** A cópia fica logo acima, um pouco para o lado, e se pode mover. */
export function duplicarElemento(modelo: ModeloDeCracha, id: string): { modelo: ModeloDeCracha; novoId: string } {
  const lugar = modelo.campos.findIndex(campo => campo.id === id)
  const original = modelo.campos[lugar]
  if (!original) return { modelo, novoId: id }
  const copia = { ...original, id: idNovo(), x: original.x + 3, y: original.y + 3, travado: false }
  return { modelo: { ...modelo, campos: modelo.campos.toSpliced(lugar + 1, 0, copia) }, novoId: copia.id }
}

const FORMAS: Record<Forma, string> = {
  retangulo: 'Retângulo',
  elipse: 'Elipse',
  linha: 'Linha',
  onda: 'Onda',
  diagonal: 'Diagonal',
}
export const NOMES_DAS_FORMAS = FORMAS

/**
 * The first that applies wins: the given name, the shape, the image, the first 28 characters of a
 * free text, then the catalogue label, which also serves an empty text box.
 */
export function nomeDoElemento({ tipo, nome, forma, campo, conteudo }: ElementoDoCracha): string {
  if (nome?.trim()) return nome.trim()
  if (tipo === 'forma') return FORMAS[forma ?? 'retangulo']
  if (tipo === 'imagem') return 'Imagem'
  if (campo === 'texto' && conteudo?.trim()) return `"${conteudo.trim().slice(0, 28)}"`
  return campoDoCatalogo(campo!).rotulo
}
