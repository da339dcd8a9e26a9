import { novoId } from '@nuvem/comum/caminhos'

export const PERIODICIDADES = {
  diaria: 'Diária',
  semanal: 'Semanal',
  quinzenal: 'Quinzenal',
  mensal: 'Mensal',
  trimestral: 'Trimestral',
  semestral: 'Semestral',
  anual: 'Anual',
} as const
export const FORNECEDORES = { contratada: 'A empresa', contratante: 'O cliente' } as const

export interface MaterialDoPlano {
  id: string
  nome: string
  quantidade: number | null
  unidade: string
  periodicidade: string
  fornece: string
  observacao: string
  estoqueMinimo: number | null
}

/** O campo `planoOperacional` do contrato. */
export interface PlanoOperacional {
  /** Nulo enquanto ninguém disse. */
  materialAplica: boolean | null
  material: MaterialDoPlano[]
  revisao: number
  revisoes: { revisao: number; em: string; por: string; mudou: string[] }[]
}

interface ComPlano {
  planoOperacional?: Partial<PlanoOperacional>
  material?: { utiliza?: boolean; lista?: string }
}

const numeroOuNulo = (valor: unknown) => (typeof valor === 'number' && Number.isFinite(valor) ? valor : null)
const daLista = (lista: object, valor: string | undefined, padrao: string) =>
  valor && Object.hasOwn(lista, valor) ? valor : padrao

export const materialDoPlano = (item: Partial<MaterialDoPlano> = {}): MaterialDoPlano => ({
  id: item.id || novoId(),
  nome: item.nome?.trim() ?? '',
  quantidade: numeroOuNulo(item.quantidade),
  unidade: item.unidade?.trim() ?? '',
  periodicidade: daLista(PERIODICIDADES, item.periodicidade, 'mensal'),
  fornece: daLista(FORNECEDORES, item.fornece, 'contratada'),
  observacao: item.observacao?.trim() ?? '',
  estoqueMinimo: numeroOuNulo(item.estoqueMinimo),
})

export function planoDoContrato({ planoOperacional: plano = {}, material }: ComPlano): PlanoOperacional {
  const materialAplica = plano.materialAplica ?? material?.utiliza ?? null
  const digitados = materialAplica ? (material?.lista ?? '').split(/[\n;]/) : []
  const itens = plano.material ?? digitados.map(linha => ({ nome: linha.trim().replace(/^[-•*]/, '') }))
  return {
    ...plano,
    materialAplica,
    material: itens.map(materialDoPlano).filter(({ nome }) => nome),
    revisao: Math.max(0, Math.trunc(numeroOuNulo(plano.revisao) ?? 0)),
    revisoes: (plano.revisoes ?? []).filter(({ revisao }) => revisao > 0),
  }
}

const retratoDoMaterial = ({ materialAplica, material }: PlanoOperacional) =>
  JSON.stringify([materialAplica, material.map(({ id, ...item }) => item)])

/** O plano novo, com mais uma revisão quando difere do anterior. */
export function revisarPlano(
  antes: PlanoOperacional,
  novo: PlanoOperacional,
  por: string,
  em: string,
): PlanoOperacional {
  if (retratoDoMaterial(antes) === retratoDoMaterial(novo)) return antes
  const revisao = antes.revisao + 1
  return { ...novo, revisao, revisoes: [...antes.revisoes, { revisao, em, por, mudou: ['Material'] }] }
}
