import type { ItemDoAlmoxarifado, TamanhosDaPessoa } from '@/almoxarifado/tiposDoMaterial'
import { type Dia, somarDias } from '@/data/calendario/dias'
import type { Sorteio } from '@/data/demonstracao/sorteio'

export const CENTRAL = 'central'
export const SUL = 'sul'
export const LOCAIS = [CENTRAL, SUL] as const

export interface Item extends ItemDoAlmoxarifado {
  /** O que o fornecedor pede por um, em centavos. */
  preco: number
  /** A medida da pessoa que lhe serve. */
  medida?: 'camisa' | 'calca' | 'calcado'
}

const uniforme = { categoria: 'uniforme', natureza: 'pessoal' } as const
const epi = (vidaUtilDias: number | null) => ({
  categoria: 'epi' as const,
  epi: { ca: '12345', caValidade: '2030-01-01', caConsultadoEm: null, vidaUtilDias },
})

export const BOTINA_DURA = 180

export const ITENS: readonly Item[] = [
  { id: 'camisa', nome: 'Camisa social', ...uniforme, grade: ['P', 'M', 'G'], medida: 'camisa', preco: 62_00 },
  { id: 'calca', nome: 'Calça de brim', ...uniforme, grade: ['40', '42', '44'], medida: 'calca', preco: 78_50 },
  {
    ...{ id: 'botina', nome: 'Botina de segurança', ...epi(BOTINA_DURA), natureza: 'pessoal' },
    ...{ grade: ['39', '41', '43'], medida: 'calcado', preco: 134_90 },
  },
  {
    id: 'lanterna',
    nome: 'Lanterna',
    categoria: 'equipamento',
    natureza: 'emprestimo',
    devolucaoDias: 30,
    preco: 89_00,
  },
  { id: 'chave', nome: 'Cópia da chave da garagem', natureza: 'emprestimo', devolucaoDias: 1, preco: 15_00 },
  { id: 'luva', nome: 'Luva nitrílica', ...epi(null), natureza: 'consumo', unidade: 'par', preco: 4_35 },
  { id: 'sabao', nome: 'Detergente', categoria: 'limpeza', natureza: 'consumo', unidade: 'l', preco: 11_20 },
]

export const itemDe = (id: string): Item => ITENS.find(item => item.id === id)!

export const POSTOS = ['portaria', 'doca', 'shopping'] as const
type Posto = (typeof POSTOS)[number]

const enxoval = (camisa: number, calca: number, botina: number) =>
  Object.entries({ camisa, calca, botina }).flatMap(([itemId, quantidade]) =>
    quantidade ? { itemId, tamanho: null, quantidade } : [],
  )
/** O que se veste em cada posto. */
const ENXOVAIS: Readonly<Record<Posto, ReturnType<typeof enxoval>>> = {
  portaria: enxoval(2, 2, 1),
  doca: enxoval(2, 3, 1),
  shopping: enxoval(3, 2, 0),
}

export interface Pessoa {
  id: string
  entra: Dia
  sai: Dia | null
  posto: Posto
  porDiaria: boolean
  medidas: Required<Pick<TamanhosDaPessoa, 'camisa' | 'calca' | 'calcado'>>
}

export const enxovalDe = ({ posto }: Pick<Pessoa, 'posto'>) => ENXOVAIS[posto]

export const tamanhoDe = ({ medidas }: Pessoa, itemId: string): string | null => {
  const { medida } = itemDe(itemId)
  return medida ? medidas[medida] : null
}

/** Um terço entra ao longo do tempo, e outro terço sai; um em cada nove trabalha por diária. */
export const criarPessoas = (sorte: Sorteio, quantas: number, de: Dia, dias: number): Pessoa[] =>
  Array.from({ length: quantas }, (_, i) => {
    const entra = i % 3 ? de : somarDias(de, sorte.inteiro(5, Math.round(dias * 0.7)))
    const ficaAte = somarDias(entra, sorte.inteiro(20, dias))
    const tamanho = (itemId: string) => sorte.um(itemDe(itemId).grade!)
    return {
      ...{ id: `p${i}`, entra, posto: sorte.um(POSTOS), porDiaria: i % 9 === 4 },
      sai: i % 3 !== 1 && ficaAte < somarDias(de, dias - 12) ? ficaAte : null,
      medidas: { camisa: tamanho('camisa'), calca: tamanho('calca'), calcado: tamanho('botina') },
    }
  })
