/*
 * Holds the catalogue of example materials as compact rows and turns it into full items. ITENS
 * groups the rows by category, nature and usual supplier; itensDeExemplo flattens the groups,
 * numbers the rows in order and fills in defaults, with dates counted from hoje. Each result keeps
 * the item beside its cost and one-time quantity, which guide purchases but are not part of the
 * item. The size lists serve both the items and the sizes drawn for people, so the two agree.
 */
import { type FornecedorDeExemplo, fornecedorDeExemplo } from '@/cadastro/demonstracao/fornecedores'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { criarSorteio } from '@/data/demonstracao/sorteio'
import type { CategoriaDoAlmox, ItemDoAlmoxarifado, NaturezaDoItem } from '../../tiposDoMaterial'

const CAMISAS = ['P', 'M', 'G', 'GG', 'XG']
const CALCAS = ['38', '40', '42', '44', '46', '48']
const CALCADOS = ['37', '38', '39', '40', '41', '42', '43']
const LUVAS = ['P', 'M', 'G']

/**
 * Each key becomes a field of a person's sizes. The shirts, trousers, boots and gloves in ITENS
 * use these same arrays, so a size drawn for someone exists in the item they receive.
 */
export const GRADES_DE_EXEMPLO = { camisa: CAMISAS, calca: CALCAS, calcado: CALCADOS, colete: CAMISAS, luva: LUVAS }

interface Mais
  extends Partial<Pick<ItemDoAlmoxarifado, 'grade' | 'unidade' | 'devolucaoDias' | 'ativo' | 'multiploCompra'>> {
  /**
   * Replaces the group's supplier for one row: the boots sit among the EPIs but come from
   * calcados.
   */
  fornecedor?: FornecedorDeExemplo
  /** O CA, em quantos dias vence a validade dele (nulo, não se consultou) e quantos dias dura o equipamento, se não se gasta com o uso. */
  ca?: [numero: string | null, venceEm: number | null, vidaUtil?: number]
  /** Quantos nunca mais se compraram: é por aqui que há itens em falta e zerados. */
  soUmaVez?: number
}

/**
 * minimo is for one size, not for the whole item, and the cost is in cents: 48_90 is 4890, or
 * 48.90.
 */
type Linha = [nome: string, minimo: number, custoCentavos: number, mais?: Mais]

/**
 * Order counts, because ids and codes come from the position: a row put in the middle renumbers
 * all those after it. Names count too, since the code that issues materials finds several of them
 * by name.
 */
const ITENS: readonly [CategoriaDoAlmox, NaturezaDoItem, FornecedorDeExemplo, readonly Linha[]][] = [
  [
    'uniforme',
    'pessoal',
    'uniformes',
    [
      ['Camisa de manga curta', 10, 48_90, { grade: CAMISAS }],
      ['Camisa de manga longa', 6, 56_90, { grade: CAMISAS }],
      ['Calça tática', 8, 89_00, { grade: CALCAS }],
      ['Calça social', 4, 74_50, { grade: CALCAS }],
      ['Jaqueta de frio', 3, 139_00, { grade: CAMISAS }],
      ['Boné com a marca da empresa', 30, 18_40],
      ['Gravata', 10, 22_00],
      ['Cinto de lona', 20, 27_90, { soUmaVez: 12 }],
      ['Crachá com cordão', 40, 6_80],
      ['Avental de limpeza', 12, 21_30, { soUmaVez: 6 }],
    ],
  ],
  [
    'epi',
    'pessoal',
    'epi',
    [
      ['Bota de segurança', 4, 118_00, { grade: CALCADOS, fornecedor: 'calcados', ca: ['38214', 420, 365] }],
      ['Bota de PVC', 2, 62_00, { grade: CALCADOS, fornecedor: 'calcados', ca: ['41077', 18, 365] }],
      ['Luva nitrílica', 20, 9_70, { grade: LUVAS, unidade: 'par', ca: ['35960', 260] }],
      ['Luva de látex', 20, 5_40, { grade: LUVAS, unidade: 'par', ca: ['29318', -25] }],
      ['Óculos de proteção', 15, 14_90, { ca: ['27644', 510, 330] }],
      ['Protetor auricular de espuma', 50, 1_90, { unidade: 'par', ca: ['19872', 90] }],
      ['Máscara PFF2', 60, 3_60, { ca: ['44120', null] }],
      ['Capacete com jugular', 6, 46_00, { ca: ['31469', 700, 730] }],
      ['Colete refletivo', 15, 24_90, { ca: ['33581', 5, 365] }],
      ['Creme protetor para as mãos', 10, 17_80, { unidade: 'frasco', ca: [null, null] }],
      ['Capa de chuva com faixa refletiva', 12, 49_00, { ca: ['40211', 300, 540] }],
    ],
  ],
  [
    'equipamento',
    'emprestimo',
    'radios',
    [
      ['Rádio comunicador reserva', 4, 389_00, { devolucaoDias: 15 }],
      ['Bateria de rádio', 6, 145_00, { devolucaoDias: 15 }],
      ['Lanterna recarregável', 8, 139_00],
      ['Detector de metal portátil', 2, 312_00, { devolucaoDias: 30 }],
      ['Bastão de ronda', 3, 268_00, { devolucaoDias: 30 }],
      ['Cone de sinalização', 15, 38_00, { devolucaoDias: 10 }],
      ['Cavalete "Piso molhado"', 6, 44_00, { devolucaoDias: 30 }],
      ['Megafone', 1, 219_00, { soUmaVez: 1 }],
    ],
  ],
  [
    'limpeza',
    'consumo',
    'limpeza',
    [
      ['Desinfetante concentrado', 60, 32_80, { unidade: 'gl' }],
      ['Detergente neutro', 90, 11_40, { unidade: 'gl' }],
      ['Água sanitária', 75, 13_20, { unidade: 'gl' }],
      ['Álcool 70%', 72, 8_90, { unidade: 'l', multiploCompra: 12 }],
      ['Sabonete líquido', 45, 26_50, { unidade: 'gl' }],
      ['Cera acrílica', 24, 78_00, { unidade: 'gl' }],
      ['Limpa-vidros', 36, 9_60, { unidade: 'l' }],
      ['Pano de chão', 180, 4_30],
      ['Pano de microfibra', 120, 6_10],
      ['Vassoura', 45, 16_90],
      ['Rodo de 60 cm', 36, 19_80],
      ['Refil de mop', 60, 21_70],
      ['Balde de 15 litros', 30, 18_30, { soUmaVez: 9 }],
      ['Fibra abrasiva', 150, 2_20, { soUmaVez: 60 }],
    ],
  ],
  [
    'descartavel',
    'consumo',
    'limpeza',
    [
      ['Saco de lixo de 100 litros', 120, 37_80, { unidade: 'pct' }],
      ['Saco de lixo de 60 litros', 90, 24_10, { unidade: 'pct' }],
      ['Papel higiênico em rolo', 120, 46_00, { unidade: 'fd' }],
      ['Papel-toalha', 150, 15_70, { unidade: 'pct' }],
      ['Copo descartável', 60, 7_90, { unidade: 'pct', soUmaVez: 30 }],
      ['Touca descartável', 30, 12_40, { unidade: 'pct' }],
    ],
  ],
  [
    'escritorio',
    'consumo',
    'papelaria',
    [
      ['Livro de ocorrências', 15, 28_00, { soUmaVez: 6 }],
      ['Caneta azul', 40, 1_40],
      ['Papel A4', 20, 29_90, { unidade: 'resma' }],
      ['Prancheta', 8, 11_90],
      ['Pilha AA', 40, 3_80, { multiploCompra: 4 }],
    ],
  ],
  [
    'ferramenta',
    'emprestimo',
    'sistemas',
    [
      ['Furadeira de impacto', 1, 349_00],
      ['Jogo de chaves', 1, 189_00],
      ['Escada de 7 degraus', 1, 264_00],
      ['Extensão elétrica de 20 metros', 2, 98_00],
    ],
  ],
  [
    'informatica',
    'consumo',
    'sistemas',
    [
      ['Toner da impressora', 3, 214_00, { soUmaVez: 3 }],
      ['Mouse', 4, 39_00],
      ['Cabo de internet', 10, 17_50, { unidade: 'm', ativo: false }],
    ],
  ],
]

export interface ItemDeExemplo {
  item: ItemDoAlmoxarifado
  custoCentavos: number
  /**
   * Undefined for items that are restocked whenever they run low.
   */
  soUmaVez: number | undefined
}

/**
 * The groups are flattened before the second map, so i runs on through all categories: the first
 * uniform is material-001 and the first radio, after 10 uniforms and 11 EPIs, is material-022.
 */
export const itensDeExemplo = (hoje: Dia): ItemDeExemplo[] =>
  ITENS.flatMap(([categoria, natureza, daCategoria, linhas]) =>
    linhas.map(linha => ({ categoria, natureza, daCategoria, linha })),
  ).map(({ categoria, natureza, daCategoria, linha: [nome, minimo, custoCentavos, mais = {}] }, i) => {
    // What a row leaves out gets its default here; devolucaoDias and multiploCompra stay in outros
    // and become null below when absent.
    const { fornecedor = daCategoria, ca, soUmaVez, grade = [], unidade = 'un', ativo = true, ...outros } = mais
    const numero = String(i + 1).padStart(3, '0')
    const { fornecedorId, fornecedorNome } = fornecedorDeExemplo(fornecedor)
    // Safety boots with 4 per size and 7 sizes need 28 in all, and 84 at most. Math.max counts an
    // item without sizes as one, or its minimum would be zero.
    const minimoDeTodos = minimo * Math.max(grade.length, 1)
    // One item in three gets a barcode, starting with the first, with digits seeded by the name,
    // so renaming an item changes them. epi exists only for rows with ca: 420 puts the expiry 420
    // days after hoje, -25 makes it already expired, and null leaves both the expiry and the date
    // of the check empty. A null number still gives an epi, as with the hand cream.
    const item: ItemDoAlmoxarifado = {
      id: `material-${numero}`,
      nome,
      codigo: `M${numero}`,
      codigoBarras: i % 3 ? null : `789${criarSorteio(nome).digitos(10)}`,
      categoria,
      natureza,
      unidade,
      marca: null,
      descricao: null,
      grade,
      minimo: minimoDeTodos,
      maximo: minimoDeTodos * 3,
      multiploCompra: outros.multiploCompra ?? null,
      prazoEntregaDias: 10,
      fornecedorId,
      fornecedorNome,
      devolucaoDias: outros.devolucaoDias ?? null,
      epi: ca
        ? {
            ca: ca[0],
            caValidade: ca[1] === null ? null : somarDias(hoje, ca[1]),
            caConsultadoEm: ca[1] === null ? null : somarDias(hoje, -40),
            vidaUtilDias: ca[2] ?? null,
          }
        : null,
      fotos: [],
      ativo,
    }
    return { item, custoCentavos, soUmaVez }
  })
