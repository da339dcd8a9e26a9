/*
 * Builds new badge models from a set of ready-made designs, given a colour and whether the badge
 * is for a guard. Each design is a function returning a recipe: an orientation, perhaps a
 * background, and a list of partly filled elements. Small helpers write those elements, and
 * modeloDoPronto settles the colour, runs the recipe, gives out ids and passes everything through
 * the normalisers. Positions and sizes are percentages of the card, so the same number means
 * different millimetres across and down.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { legivelSobre } from '@/data/ui/cor'
import type { ChaveDoCampo } from '../modelo/catalogoDeCampos'
import { clarear, corOuNada, escurecer } from '../modelo/cores'
import { normalizarElemento, normalizarModelo, TAMANHO_PADRAO } from '../modelo/normalizarModelo'
import type { ElementoDoCracha, Forma, ModeloDeCracha, Preenchimento } from '../tipos'

/**
 * Percentages: x and width of the card's width, y and height of its height.
 */
type Medidas = readonly [x: number, y: number, largura: number, altura: number]
/**
 * Partial because normalizarElemento fills in the rest, including the left alignment, the dark
 * text colour and the front face.
 */
type Extras = Partial<ElementoDoCracha>

interface Escolha {
  /**
   * Must already be "#rrggbb" when a recipe runs, as clarear and escurecer cut it by position.
   */
  cor: string
  paraVigilante: boolean
}

interface Receita {
  orientacao: ModeloDeCracha['orientacao']
  campos: Extras[]
  fundoCorFrente?: Preenchimento
}

export interface ModeloPronto {
  /**
   * Saved in every model made from this design as origemPronto, so changing it separates the
   * design from models already stored.
   */
  id: string
  nome: string
  /**
   * A function and not a fixed list, because shades, readable text colours and even the fields
   * shown depend on the choice.
   */
  montar: (escolha: Escolha) => Receita
}

/**
 * Used when the chosen colour can't be read.
 */
export const COR_DOS_PRONTOS = '#1e3a8a'

const BRANCO = '#ffffff'
const ESCURO = '#0f172a'
const CHUMBO = '#334155'
const CINZA = '#64748b'
const ARDOSIA = '#475569'

/**
 * Gives the width, in percent, that makes a photo of this height 3 by 4 in millimetres. In
 * portrait, 33 gives 33 × 0.75 × 85.6 / 54, about 39.2: that is 21.2 mm wide by 28.2 mm high.
 */
const larguraDaFoto = (altura: number, orientacao: ModeloDeCracha['orientacao']) => {
  const { larguraMm, alturaMm } = TAMANHO_PADRAO[orientacao]
  return (altura * 0.75 * alturaMm) / larguraMm
}
const P = (altura: number) => larguraDaFoto(altura, 'retrato')
const L = (altura: number) => larguraDaFoto(altura, 'paisagem')
/**
 * Returns the left edge. A portrait photo 33 high, about 39.2 wide, starts near 30.4; another
 * centre serves a column that doesn't fill the card.
 */
const centrada = (largura: number, centro = 50) => centro - largura / 2

/**
 * The parameter hides the function's own name: inside, "campo" is the key. Extras are spread last,
 * so they can replace anything set before them.
 */
const campo = (campo: ChaveDoCampo, [x, y, largura, altura]: Medidas, extras: Extras = {}): Extras => ({
  tipo: 'campo',
  campo,
  x,
  y,
  largura,
  altura,
  ...extras,
})

/**
 * The fill is required here, as a shape without one would get the default blue from
 * normalizarElemento and ignore the chosen colour.
 */
const forma = (forma: Forma, [x, y, largura, altura]: Medidas, preenchimento: string, extras: Extras = {}): Extras => ({
  tipo: 'forma',
  forma,
  x,
  y,
  largura,
  altura,
  preenchimento,
  ...extras,
})

const comBorda = (espessuraBorda: number, corBorda: string, raio: number): Extras => ({
  espessuraBorda,
  corBorda,
  raio,
})
const centro = { alinhamento: 'centro' } as const
const EM_LINHAS = { variasLinhas: true } as const
const MAIUSCULAS = { maiusculas: true } as const
/**
 * Sets both together: a label alone would leave comRotulo false after normalising.
 */
const rotulado = (rotulo: string): Extras => ({ comRotulo: true, rotulo })

interface ParDeCampos {
  em: readonly [x: number, y: number]
  largura: number
  cor: string
  tamanho?: number
  /**
   * Splits the width in two halves on one line; without it the two fields are stacked.
   */
  ladoALado?: true
}

/** Do vigilante, a carteira e a validade dela; dos outros, a matrícula e a emissão. */
function parDeCampos(
  { paraVigilante }: Escolha,
  { em: [x, y], largura, cor, tamanho = 2.3, ladoALado }: ParDeCampos,
): Extras[] {
  // Both branches give two pairs of key and label, so the layout below is the same for either kind
  // of badge.
  const [primeiro, segundo] = paraVigilante
    ? ([
        ['cnv', 'CNV'],
        ['validade', 'Validade'],
      ] as const)
    : ([
        ['matricula', 'Matrícula'],
        ['emissao', 'Emissão'],
      ] as const)
  const letra = { tamanho, cor }
  if (ladoALado) {
    // With x 6 and width 88, the first field runs from 6 to 50 and the second from 50 to 94,
    // aligned right so that the pair touches both margins.
    const metade = largura / 2
    return [
      campo(primeiro[0], [x, y, metade, 1.8 * tamanho], { ...rotulado(primeiro[1]), ...letra }),
      campo(segundo[0], [x + metade, y, metade, 1.8 * tamanho], {
        ...rotulado(segundo[1]),
        ...letra,
        alinhamento: 'direita',
      }),
    ]
  }
  // The second line starts 1.9 letter sizes down while each box is 1.7 high, which leaves a small
  // gap. At y 72 with size 2.3, the boxes run from 72 to 75.9 and from 76.4 to 80.3, so what
  // follows must start below that.
  return [
    campo(primeiro[0], [x, y, largura, 1.7 * tamanho], { ...rotulado(primeiro[1]), ...letra }),
    campo(segundo[0], [x, y + 1.9 * tamanho, largura, 1.7 * tamanho], { ...rotulado(segundo[1]), ...letra }),
  ]
}

/**
 * The line break separates the two sentences; the field that shows it is given variasLinhas.
 */
const AVISO_DO_VERSO =
  'Este crachá é pessoal e intransferível e deve ser usado à vista durante todo o serviço.\nEm caso de perda ou desligamento, devolva à empresa.'

export const modelosProntos: readonly ModeloPronto[] = [
  {
    id: 'faixa',
    nome: 'Faixa no alto',
    // The heights are fitted by hand: photo 26 to 59, name 62 to 71.5, role 72 to 77, pair 78 to
    // 82.1, signature 83.5 to 93.5, lower band from 96. Making one taller means moving those below
    // it.
    montar: escolha => {
      const { cor } = escolha
      return {
        orientacao: 'retrato',
        campos: [
          forma('retangulo', [0, 0, 100, 22], cor),
          campo('empresaLogo', [5, 3, 22, 16]),
          campo('empresaNome', [30, 5, 65, 12], {
            cor: legivelSobre(cor),
            peso: 700,
            tamanho: 2.4,
            ...MAIUSCULAS,
            ...EM_LINHAS,
          }),
          campo('foto', [centrada(P(33)), 26, P(33), 33], comBorda(0.5, cor, 1)),
          campo('nome', [6, 62, 88, 9.5], { tamanho: 3.9, peso: 800, ...centro, ...EM_LINHAS }),
          campo('funcao', [6, 72, 88, 5], { tamanho: 3, peso: 600, cor, ...centro, ...MAIUSCULAS, espacamento: 0.15 }),
          ...parDeCampos(escolha, { em: [6, 78], largura: 88, cor: CHUMBO, ladoALado: true }),
          campo('assinatura', [25, 83.5, 50, 10], { cor: ESCURO }),
          forma('retangulo', [0, 96, 100, 4], cor),
        ],
      }
    },
  },
  {
    id: 'ondas',
    nome: 'Ondas',
    // Two waves start at the same top edge, the pale one 31 high and the full colour 26, so the
    // pale one reaches further down. The company name's colour is worked out against the full
    // colour, which is the wave around it.
    montar: escolha => {
      const { cor } = escolha
      return {
        orientacao: 'retrato',
        campos: [
          forma('onda', [0, 0, 100, 31], clarear(cor, 0.45), { amplitude: 45, ondas: 1.6 }),
          forma('onda', [0, 0, 100, 26], cor, { amplitude: 40, ondas: 1.2 }),
          campo('empresaNome', [8, 4, 84, 7], {
            cor: legivelSobre(cor),
            peso: 700,
            tamanho: 2.5,
            espacamento: 0.2,
            ...centro,
            ...MAIUSCULAS,
          }),
          campo('empresaLogo', [38, 11, 24, 9]),
          campo('foto', [centrada(P(33)), 25, P(33), 33], comBorda(0.8, BRANCO, 1.5)),
          campo('nome', [6, 60.5, 88, 9.5], { tamanho: 4, peso: 800, ...centro, ...EM_LINHAS }),
          campo('funcao', [6, 70.5, 88, 5], {
            tamanho: 3,
            peso: 600,
            cor: escurecer(cor, 0.1),
            ...centro,
            ...MAIUSCULAS,
          }),
          ...parDeCampos(escolha, { em: [8, 76.5], largura: 84, cor: CHUMBO, ladoALado: true }),
          campo('assinatura', [27, 81.5, 46, 9.5]),
          forma('onda', [0, 91, 100, 9], cor, { amplitude: 55, ondas: 1.5, inverter: true }),
        ],
      }
    },
  },
  {
    id: 'diagonal',
    nome: 'Diagonal',
    montar: escolha => {
      const { cor } = escolha
      // The column beside the photo: margin 6, the photo's width and a gap of 3. With P(31) near
      // 36.9 it starts at about 45.9.
      const aoLado = 6 + P(31) + 3
      // What is left up to the right margin at 94, the 9 being the same margin and gap. About 48.1
      // here; if the photo's height changes, both sums must use the new one.
      const largura = 94 - P(31) - 9
      return {
        orientacao: 'retrato',
        campos: [
          forma('diagonal', [0, 0, 100, 38], clarear(cor, 0.55), { amplitude: 60 }),
          forma('diagonal', [0, 0, 100, 33], cor, { amplitude: 50 }),
          campo('empresaLogo', [5, 3.5, 22, 12]),
          campo('empresaNome', [30, 4.5, 64, 10], {
            cor: legivelSobre(cor),
            peso: 700,
            tamanho: 2.3,
            ...MAIUSCULAS,
            ...EM_LINHAS,
          }),
          campo('foto', [6, 27, P(31), 31], comBorda(0.7, BRANCO, 1)),
          campo('nomeGuerra', [aoLado, 42, largura, 7], { tamanho: 3.6, peso: 800, cor, ...MAIUSCULAS }),
          campo('funcao', [aoLado, 50, largura, 5], { tamanho: 2.6, peso: 600, cor: ARDOSIA }),
          campo('nome', [6, 61, 88, 9.5], { tamanho: 3.6, peso: 700, ...EM_LINHAS }),
          ...parDeCampos(escolha, { em: [6, 72], largura: 88, cor: CHUMBO }),
          campo('assinatura', [46, 82, 48, 10]),
          forma('retangulo', [0, 97, 100, 3], cor),
        ],
      }
    },
  },
  {
    id: 'faixa-lateral',
    nome: 'Faixa ao lado',
    montar: escolha => {
      const { cor, paraVigilante } = escolha
      const { larguraMm, alturaMm } = TAMANHO_PADRAO.retrato
      // Length of the company name before it is turned upright. Widths are percentages of the
      // card's width, so covering 88% of the height takes 88 × 85.6 / 54, about 139.5. Centred on
      // the band at 8, the box starts near -61.7, outside the card; normalizarElemento allows
      // this, since it accepts x down to -200 and widths up to 400.
      const comprimento = (88 * alturaMm) / larguraMm
      return {
        orientacao: 'retrato',
        campos: [
          forma('retangulo', [0, 0, 16, 100], cor),
          campo('empresaNome', [centrada(comprimento, 8), centrada(7), comprimento, 7], {
            rotacao: -90,
            cor: legivelSobre(cor),
            peso: 800,
            tamanho: 3,
            espacamento: 0.4,
            ...centro,
            ...MAIUSCULAS,
          }),
          campo('empresaLogo', [26, 4, 64, 12]),
          campo('foto', [centrada(P(32), 58), 19, P(32), 32], comBorda(0.4, clarear(cor, 0.3), 1)),
          campo('nome', [20, 55, 76, 9.5], { tamanho: 3.7, peso: 800, ...centro, ...EM_LINHAS }),
          campo('funcao', [20, 65, 76, 5], { tamanho: 2.8, peso: 600, cor, ...centro, ...MAIUSCULAS }),
          ...parDeCampos(escolha, { em: [22, 71], largura: 72, cor: CHUMBO, tamanho: 2.2 }),
          campo('assinatura', [32, 80, 52, 10]),
          campo('matricula', [22, 92, 72, 4], {
            tamanho: 2,
            cor: CINZA,
            ...centro,
            ...rotulado('Matrícula'),
            // No crachá comum, o par acima já a mostra.
            oculto: !paraVigilante,
          }),
        ],
      }
    },
  },
  {
    id: 'escuro',
    nome: 'Escuro',
    montar: escolha => {
      // Lightened because it is drawn over a dark background, where the chosen colour itself could
      // fade.
      const acento = clarear(escolha.cor, 0.25)
      // Each text here sets its own light colour. One added without it would get the default
      // "#0f172a" and be hard to see on this background. The second background tone keeps 28% of
      // the chosen colour: "#1e3a8a" gives "#081027".
      return {
        orientacao: 'retrato',
        fundoCorFrente: { cor: '#0b1220', cor2: escurecer(escolha.cor, 0.72), angulo: 160 },
        campos: [
          forma('retangulo', [0, 0, 100, 1.8], acento),
          forma('linha', [-10, 15, 70, 3], acento, { espessuraBorda: 0.7, rotacao: -24, opacidade: 0.6 }),
          campo('empresaLogo', [7, 4.5, 20, 12]),
          campo('empresaNome', [30, 5.5, 64, 10], {
            cor: '#e2e8f0',
            peso: 600,
            tamanho: 2.2,
            ...MAIUSCULAS,
            ...EM_LINHAS,
          }),
          campo('funcao', [6, 19, 88, 6], {
            tamanho: 3.2,
            peso: 800,
            cor: acento,
            espacamento: 0.6,
            ...centro,
            ...MAIUSCULAS,
          }),
          campo('foto', [centrada(P(33)), 27, P(33), 33], comBorda(0.6, acento, 1)),
          campo('nome', [6, 62.5, 88, 9.5], { tamanho: 3.8, peso: 700, cor: BRANCO, ...centro, ...EM_LINHAS }),
          ...parDeCampos(escolha, { em: [8, 74], largura: 84, cor: '#cbd5e1', ladoALado: true }),
          campo('assinatura', [25, 80.5, 50, 11], { cor: '#e2e8f0' }),
          forma('retangulo', [0, 98.2, 100, 1.8], acento),
        ],
      }
    },
  },
  {
    id: 'minimo',
    nome: 'Mínimo',
    // The pair is only 56 wide and ends at 64, where the QR begins. The QR's 29 by 18.3 is a
    // square on the card: about 15.7 mm each way in portrait.
    montar: escolha => {
      const { cor } = escolha
      return {
        orientacao: 'retrato',
        campos: [
          forma('retangulo', [8, 7, 12, 1], cor),
          campo('empresaNome', [8, 9.5, 84, 5], {
            tamanho: 2.1,
            peso: 600,
            cor: CINZA,
            espacamento: 0.3,
            ...MAIUSCULAS,
          }),
          campo('foto', [8, 17, P(33), 33], { raio: 1.5 }),
          campo('nome', [8, 53, 84, 10.5], { tamanho: 4.2, peso: 600, ...EM_LINHAS }),
          campo('funcao', [8, 64, 84, 4.5], { tamanho: 2.7, peso: 500, cor }),
          ...parDeCampos(escolha, { em: [8, 70.5], largura: 56, cor: ARDOSIA, tamanho: 2.2 }),
          campo('assinatura', [8, 81, 50, 11]),
          campo('qrVerificacao', [64, 74.5, 29, 18.3]),
        ],
      }
    },
  },
  {
    id: 'faixa-da-foto',
    nome: 'Deitado, faixa com a foto',
    montar: escolha => {
      const { cor } = escolha
      // For the texts inside the side band; those to its right lie outside the band and use other
      // colours.
      const naFaixa = legivelSobre(cor)
      // The band is 34 wide, so the photo is centred on 17: L(56) is about 26.5, which leaves some
      // 3.7 on each side. The photo's width uses L and not P because the card lies on its side.
      return {
        orientacao: 'paisagem',
        campos: [
          forma('retangulo', [0, 0, 34, 100], cor),
          campo('foto', [centrada(L(56), 17), 9, L(56), 56], comBorda(0.7, BRANCO, 1.2)),
          campo('nomeGuerra', [2, 69, 30, 8], { tamanho: 4.2, peso: 800, cor: naFaixa, ...centro, ...MAIUSCULAS }),
          campo('matricula', [2, 79, 30, 6], { tamanho: 2.8, cor: naFaixa, ...centro, ...rotulado('Mat.') }),
          campo('empresaLogo', [38, 6, 14, 15]),
          campo('empresaNome', [54, 7, 43, 13], { tamanho: 3, peso: 700, cor, ...MAIUSCULAS, ...EM_LINHAS }),
          campo('nome', [38, 25, 59, 15], { tamanho: 5.6, peso: 800, ...EM_LINHAS }),
          campo('funcao', [38, 41, 59, 7], { tamanho: 4, peso: 600, cor }),
          ...parDeCampos(escolha, { em: [38, 51], largura: 40, cor: CHUMBO, tamanho: 3.4 }),
          campo('assinatura', [38, 68, 36, 21]),
          campo('qrVerificacao', [80, 63, 16, 25.4]),
          forma('retangulo', [34, 95, 66, 5], cor),
        ],
      }
    },
  },
  {
    id: 'frente-e-verso',
    nome: 'Frente e verso',
    montar: ({ cor, paraVigilante }) => {
      // Elements that don't spread this stay on the front, the default face in normalizarElemento.
      const noVerso = { face: 'verso' } as const
      // Three rows in either case, and the layout counts on it: they start at 37, 42.5 and 48, and
      // the blood type is fixed at 53.5, exactly where a fourth would fall.
      const linhas: [ChaveDoCampo, string][] = paraVigilante
        ? [
            ['cnv', 'CNV'],
            ['validade', 'Validade'],
            ['matricula', 'Matrícula'],
          ]
        : [
            ['matricula', 'Matrícula'],
            ['emissao', 'Emissão'],
            ['admissao', 'Admissão'],
          ]
      return {
        orientacao: 'retrato',
        campos: [
          forma('retangulo', [0, 0, 100, 18], cor),
          campo('empresaNome', [6, 4, 88, 10], {
            cor: legivelSobre(cor),
            peso: 700,
            tamanho: 2.6,
            ...centro,
            ...MAIUSCULAS,
            ...EM_LINHAS,
          }),
          campo('foto', [centrada(P(36)), 23, P(36), 36], comBorda(0.5, cor, 1.2)),
          campo('nome', [6, 63, 88, 10], { tamanho: 4, peso: 800, ...centro, ...EM_LINHAS }),
          campo('funcao', [6, 74, 88, 5.5], {
            tamanho: 3.2,
            peso: 600,
            cor,
            espacamento: 0.2,
            ...centro,
            ...MAIUSCULAS,
          }),
          campo('empresaLogo', [36, 82, 28, 11]),
          forma('retangulo', [0, 96, 100, 4], cor),
          forma('retangulo', [0, 0, 100, 7], cor, noVerso),
          campo('texto', [7, 11, 86, 22], {
            ...noVerso,
            conteudo: AVISO_DO_VERSO,
            tamanho: 2.3,
            cor: CHUMBO,
            ...EM_LINHAS,
          }),
          ...linhas.map(([chave, rotulo], i) =>
            campo(chave, [7, 37 + i * 5.5, 86, 4.5], { ...noVerso, tamanho: 2.5, ...rotulado(rotulo) }),
          ),
          campo('tipoSanguineo', [7, 53.5, 86, 4.5], { ...noVerso, tamanho: 2.5, ...rotulado('Tipo sanguíneo') }),
          campo('assinatura', [7, 70, 52, 12], noVerso),
          campo('qrVerificacao', [64, 66, 29, 18.3], noVerso),
          campo('empresaCnpj', [7, 89, 86, 4], { ...noVerso, tamanho: 2, cor: CINZA, ...centro, ...rotulado('CNPJ') }),
        ],
      }
    },
  },
  {
    id: 'foto-a-direita',
    nome: 'Deitado, foto à direita',
    montar: escolha => {
      const { cor } = escolha
      // Text starts at 5 and the photo ends at 96. L(58) is about 27.4, so the width is about
      // 58.6, the text ends near 63.6 and the photo starts near 68.6, leaving a gap of 5.
      const largura = 92 - L(58) - 6
      return {
        orientacao: 'paisagem',
        campos: [
          forma('retangulo', [0, 0, 100, 22], cor),
          campo('empresaLogo', [4, 3, 12, 16]),
          campo('empresaNome', [18, 5, 78, 12], {
            cor: legivelSobre(cor),
            peso: 700,
            tamanho: 3.4,
            espacamento: 0.2,
            ...MAIUSCULAS,
          }),
          campo('foto', [96 - L(58), 27, L(58), 58], comBorda(0.6, cor, 1.2)),
          campo('nome', [5, 28, largura, 16], { tamanho: 5.8, peso: 800, ...EM_LINHAS }),
          campo('funcao', [5, 45, largura, 7], { tamanho: 4, peso: 600, cor }),
          ...parDeCampos(escolha, { em: [5, 55], largura: 50, cor: CHUMBO, tamanho: 3.3 }),
          campo('assinatura', [5, 70, 34, 18]),
          forma('onda', [0, 90, 100, 10], cor, { amplitude: 55, ondas: 2, inverter: true }),
        ],
      }
    },
  },
]

export interface EscolhaDoPronto extends Escolha {
  /**
   * May be blank: the name is then made from the design's, as in "Crachá faixa no alto".
   */
  nome: string
  empresaId: string
}

/** Um modelo novo, ainda por salvar. */
export function modeloDoPronto(
  { id, nome, montar }: ModeloPronto,
  escolha: EscolhaDoPronto,
  sufixo = novoId(5),
): ModeloDeCracha {
  const { paraVigilante } = escolha
  // The colour is settled before the recipe runs, because mixing an unreadable one would give NaN
  // channels. A short "#12f" arrives as "#1122ff". The elements are taken apart from the rest, as
  // they still lack ids.
  const { campos, ...receita } = montar({ cor: corOuNada(escolha.cor) || COR_DOS_PRONTOS, paraVigilante })
  // The size comes from the recipe's orientation. Element ids join the position, unique within the
  // model, and the suffix, shared by all its elements, as in "e0-" plus the suffix; passing the
  // suffix in makes those ids predictable, though the model's own id is still new each time.
  // "padrao" isn't set, so the new model starts without the default mark.
  return normalizarModelo({
    ...receita,
    ...TAMANHO_PADRAO[receita.orientacao],
    id: `m${novoId()}`,
    nome: escolha.nome.trim() || `Crachá ${nome.toLowerCase()}`,
    empresaId: escolha.empresaId,
    paraVigilante,
    origemPronto: id,
    campos: campos.flatMap((elemento, i) => normalizarElemento({ ...elemento, id: `e${i}-${sufixo}` }, i) ?? []),
  })
}
