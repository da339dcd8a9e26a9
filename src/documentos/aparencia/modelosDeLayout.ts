/*
 * Builds the ready-made layouts a person can start from. Small helpers merge the defaults for new
 * elements with an id, a position and overrides; each template lists its pieces through them, and
 * criar wraps the list so that nothing is built until the template is asked for. The assembled
 * object then goes through normalizarLayout, which is why the pieces can be loosely typed as
 * object until that point.
 */
import {
  type DesenhoDoLayout,
  type ElementoDoLayout,
  elementosDoTopoPadrao,
  type FaixaDoLayout,
  type FormaDoLayout,
  type ImagemDoLayout,
  LARGURA_DA_FAIXA,
  type LinhaDoLayout,
  normalizarLayout,
  type Obrigatorio,
  type TextoDoLayout,
} from '@/data/papel/desenho'
import { FORMAS_NOVAS, LINHA_NOVA, LOGO_NOVO, TEXTO_NOVO } from './faixa/novosElementos'

export interface ModeloDeLayout {
  id: string
  nome: string
  descricao: string
  /** Para que papéis serve bem. */
  serve: string
  /**
   * Runs the whole assembly again on each call instead of handing out one shared drawing.
   */
  criar: () => DesenhoDoLayout
}

/**
 * Position and size in the units of LARGURA_DA_FAIXA, in the order x, y, width, height. [1150, 10,
 * 750, 55] starts at 1150 and ends at 1900 across, and covers 10 to 65 down.
 */
type Caixa = [x: number, y: number, w: number, h: number]
const noLugar = ([x, y, w, h]: Caixa) => ({ x, y, w, h })

/**
 * Spread order decides who wins: defaults first, then id and box, then campos. An override in
 * campos can therefore replace even the position.
 */
const logo = (caixa: Caixa, campos: Partial<ImagemDoLayout> = {}) => ({
  ...LOGO_NOVO,
  id: 'logo',
  ...noLugar(caixa),
  ...campos,
})
/**
 * Takes its defaults from the entry of FORMAS_NOVAS with the same forma. With no match, spreading
 * undefined adds nothing and the result holds just the id, the box and campos, so nome has to
 * exist in that list.
 */
const forma = (id: string, nome: FormaDoLayout['forma'], caixa: Caixa, campos: Partial<FormaDoLayout> = {}) => ({
  ...FORMAS_NOVAS.find(({ forma }) => forma === nome),
  id,
  ...noLugar(caixa),
  ...campos,
})
/**
 * Spans the full strip in a box 8 high, so callers choose just the y; espessura is a separate
 * field and does not change the box.
 */
const linha = (id: string, y: number, campos: Partial<LinhaDoLayout> = {}) => ({
  ...LINHA_NOVA,
  id,
  ...noLugar([0, y, LARGURA_DA_FAIXA, 8]),
  ...campos,
})

/** O que muda de lugar e de jeito nos campos que todo cabeçalho tem. */
type Campos = Partial<Record<Obrigatorio, { em: Caixa } & Partial<Omit<TextoDoLayout, 'tipo'>>>>

/**
 * Starts from the default header elements rather than from mudancas, so a field left out of a
 * template stays in the header with its default place and style instead of disappearing. In
 * 'enxuto', empresa with em [0, 10, 800, 50] and tamanho 100 becomes the default element with x 0,
 * y 10, w 800, h 50 and tamanho 100.
 */
const campos = (mudancas: Campos): object[] =>
  elementosDoTopoPadrao().map((elemento: ElementoDoLayout) => {
    // em is split off so that the tuple itself never lands on the element; it is expanded to x, y,
    // w and h below. An element with no entry gets an empty object, and both spreads then add
    // nothing.
    const { em, ...resto } = mudancas[elemento.obrigatorio!] ?? {}
    return { ...elemento, ...(em && noLugar(em)), ...resto }
  })

/**
 * A function, so each layout that uses it gets its own object. The line box covers 5 to 13 and the
 * text box 18 to 63, which fits the height of 70; moving or enlarging the text means checking
 * altura too.
 */
const rodapeDaEmpresa = (): object => ({
  altura: 70,
  fundo: null,
  elementos: [
    linha('linha-do-rodape', 5, { cor: '#cbd5e1', espessura: 3 }),
    {
      ...TEXTO_NOVO,
      id: 'texto-do-rodape',
      nome: 'Empresa',
      ...noLugar([0, 18, LARGURA_DA_FAIXA, 45]),
      conteudo: '{{empresa}} · {{empresa.linha}}',
      tamanho: 65,
      cor: '#64748b',
      alinhar: 'centro',
    },
  ],
})

interface Partes {
  altura: number
  elementos: object[]
  /**
   * When left out, criar turns it into null.
   */
  fundo?: FaixaDoLayout['fundo']
  /**
   * Top-level keys of the layout other than modelo and topo, such as rodape, tema and numeracao.
   */
  resto?: object
}

/**
 * Returns a function instead of a drawing, and calls partes inside it so that the elements are
 * created per request. resto is spread last, so a modelo or topo key in it would replace the ones
 * set here. The non-null assertion relies on normalizarLayout accepting what the template
 * supplies.
 */
const criar = (modelo: string, partes: () => Partes) => (): DesenhoDoLayout => {
  const { altura, elementos, fundo = null, resto } = partes()
  return normalizarLayout({ modelo, topo: { altura, fundo, elementos }, ...resto })!
}

/**
 * The first entry is also what layoutInicial uses, so reordering changes the starting layout. Each
 * id is repeated as the first argument of criar, and the two must match for nomeDoModelo to find
 * the name from a saved drawing's modelo. Boxes have to fit altura: in 'classico' the line starts
 * at 208 and is 8 high, ending at 216 of 220. Background shapes are listed before the texts placed
 * over them.
 */
export const MODELOS_DE_LAYOUT: readonly ModeloDeLayout[] = [
  {
    id: 'classico',
    nome: 'Clássico',
    descricao: 'Logo e empresa à esquerda, título e número à direita, com uma linha na cor da marca.',
    serve: 'Serve em todos os papéis.',
    criar: criar('classico', () => ({
      altura: 220,
      elementos: [
        logo([0, 15, 260, 170]),
        ...campos({
          titulo: { em: [1150, 10, 750, 55] },
          numero: { em: [1150, 65, 750, 70] },
          selo: { em: [1400, 145, 500, 45] },
          empresa: { em: [290, 35, 820, 65] },
          empresaLinha: { em: [290, 100, 820, 75] },
        }),
        linha('linha', 208),
      ],
    })),
  },
  {
    id: 'faixa',
    nome: 'Faixa colorida',
    descricao: 'Uma faixa inteira na cor da marca, com as letras em branco.',
    serve: 'Bom para propostas, relatórios e faturas que vão ao cliente.',
    criar: criar('faixa', () => ({
      altura: 225,
      elementos: [
        forma('faixa', 'retangulo', [0, 0, LARGURA_DA_FAIXA, 165], { raio: 20, travado: true, nome: 'Faixa' }),
        logo([25, 22, 220, 120], { fundo: '#ffffff', raio: 12 }),
        ...campos({
          titulo: { em: [1150, 20, 720, 55], cor: '#ffffff' },
          numero: { em: [1150, 75, 720, 70], cor: '#ffffff' },
          selo: { em: [1370, 175, 500, 45] },
          empresa: { em: [275, 30, 840, 60], cor: '#ffffff' },
          empresaLinha: { em: [275, 90, 840, 60], cor: '#ffffff' },
        }),
      ],
      resto: { rodape: rodapeDaEmpresa(), tema: { tabela: 'escura' } },
    })),
  },
  {
    id: 'centralizado',
    nome: 'Centralizado',
    descricao: 'Logo e empresa no centro, e o documento entre duas linhas.',
    serve: 'Combina com cartas, termos e declarações.',
    criar: criar('centralizado', () => ({
      altura: 290,
      elementos: [
        logo([700, 0, 500, 100]),
        ...campos({
          empresa: { em: [0, 102, LARGURA_DA_FAIXA, 52], alinhar: 'centro' },
          empresaLinha: { em: [0, 154, LARGURA_DA_FAIXA, 40], alinhar: 'centro' },
          titulo: { em: [0, 215, 800, 60], alinhar: 'esquerda' },
          selo: { em: [800, 222, 400, 45], alinhar: 'centro' },
          numero: { em: [1200, 210, 700, 70], tamanho: 130 },
        }),
        linha('linha-de-cima', 200, { espessura: 3 }),
        linha('linha-de-baixo', 282, { espessura: 3 }),
      ],
      resto: { tema: { fonte: 'classica', tabela: 'linhas' } },
    })),
  },
  {
    id: 'enxuto',
    nome: 'Enxuto',
    descricao: 'Só texto, baixo, para sobrar papel.',
    serve: 'Bom para listas e relatórios compridos.',
    criar: criar('enxuto', () => ({
      altura: 130,
      elementos: campos({
        empresa: { em: [0, 10, 800, 50], tamanho: 100 },
        empresaLinha: { em: [0, 62, 800, 50] },
        selo: { em: [810, 20, 380, 40], alinhar: 'centro' },
        titulo: { em: [1200, 10, 700, 45], tamanho: 80 },
        numero: { em: [1200, 55, 700, 60], tamanho: 120 },
      }).concat(linha('linha', 122, { cor: '#94a3b8', espessura: 3 })),
      resto: { tema: { tabela: 'minimalista' }, numeracao: { ativo: true } },
    })),
  },
  {
    id: 'diagonal',
    nome: 'Canto diagonal',
    descricao: 'Um canto na cor da marca, suave, atrás do número do documento.',
    serve: 'Dá presença a propostas e apresentações.',
    criar: criar('diagonal', () => ({
      altura: 230,
      elementos: [
        forma('canto', 'diagonal', [1000, 0, 900, 230], { opacidade: 18, travado: true }),
        logo([0, 20, 280, 170]),
        ...campos({
          titulo: { em: [1150, 15, 730, 55] },
          numero: { em: [1150, 70, 730, 70] },
          selo: { em: [1380, 150, 500, 45] },
          empresa: { em: [310, 40, 800, 65] },
          empresaLinha: { em: [310, 105, 800, 70] },
        }),
      ],
      resto: { rodape: rodapeDaEmpresa(), tema: { fonte: 'moderna', tabela: 'zebra' } },
    })),
  },
  {
    id: 'barra',
    nome: 'Barra lateral',
    descricao: 'Uma barra na cor da marca ao lado do título, com o logo à direita.',
    serve: 'Serve em documentos do departamento pessoal.',
    criar: criar('barra', () => ({
      altura: 215,
      elementos: [
        forma('barra', 'retangulo', [0, 10, 22, 195], { raio: 11, travado: true, nome: 'Barra' }),
        logo([1560, 10, 340, 120]),
        ...campos({
          titulo: { em: [55, 10, 900, 55], alinhar: 'esquerda' },
          numero: { em: [55, 65, 900, 70], alinhar: 'esquerda' },
          selo: { em: [55, 150, 500, 45], alinhar: 'esquerda' },
          empresa: { em: [980, 135, 920, 40], alinhar: 'direita', tamanho: 80 },
          empresaLinha: { em: [980, 172, 920, 36], alinhar: 'direita', tamanho: 60 },
        }),
      ],
      resto: { tema: { tabela: 'grade' } },
    })),
  },
]

/**
 * An id with no matching template comes back unchanged, so the caller has something to display.
 */
export const nomeDoModelo = (id: string): string => MODELOS_DE_LAYOUT.find(modelo => modelo.id === id)?.nome ?? id

/** De onde parte quem desenha o primeiro. */
export const layoutInicial = (): DesenhoDoLayout => MODELOS_DE_LAYOUT[0]!.criar()
