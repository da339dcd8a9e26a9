/*
 * Arranges cost centres as a two-level tree, from a fixed list of types and pure functions that
 * order, nest and label them. The tree puts the children right after their parent; the list for
 * selectors walks that tree, drops the archived centres and labels the rest. Callers pass the
 * whole collection in each time, because parents are found by id inside it, and it is not
 * modified.
 */
import { compararTexto } from '@/data/texto/basico'

export const TIPOS_DE_CENTRO = [
  {
    id: 'administrativo',
    rotulo: 'Administrativo',
    ajuda: 'Sede: aluguel, condomínio, material de escritório, contas de consumo do escritório.',
  },
  {
    id: 'financeiro',
    rotulo: 'Financeiro',
    ajuda: 'Tarifas bancárias, contabilidade, cobrança, sistemas financeiros.',
  },
  {
    id: 'pessoas',
    rotulo: 'RH e Departamento Pessoal',
    ajuda: 'Recrutamento, exames admissionais, treinamento, equipe do DP.',
  },
  { id: 'comercial', rotulo: 'Comercial', ajuda: 'Vendedores, comissões, visitas a clientes, propostas, marketing.' },
  {
    id: 'operacional',
    rotulo: 'Apoio à operação',
    ajuda: 'O que serve a vários postos ao mesmo tempo: supervisão, ronda, central de monitoramento, almoxarifado.',
  },
  { id: 'frota', rotulo: 'Frota', ajuda: 'Veículos: combustível, manutenção, seguro, IPVA, rastreador.' },
  { id: 'tecnologia', rotulo: 'Tecnologia', ajuda: 'Sistemas, internet, telefonia, equipamentos de informática.' },
  { id: 'diretoria', rotulo: 'Diretoria', ajuda: 'Pró-labore e despesas da direção.' },
  { id: 'outro', rotulo: 'Outro', ajuda: 'Qualquer outro "onde" que não é posto.' },
] as const

export type TipoDeCentroDeCusto = (typeof TIPOS_DE_CENTRO)[number]['id']

/**
 * Keyed by plain string rather than by the union of ids, so raw form text can be looked up before
 * it is known to be a valid type.
 */
export const TIPO_DE_CENTRO_POR_ID: ReadonlyMap<string, (typeof TIPOS_DE_CENTRO)[number]> = new Map(
  TIPOS_DE_CENTRO.map(tipo => [tipo.id, tipo]),
)

/** Coleção `centros_custo`: para onde vai o dinheiro que não é de posto nenhum. Arquiva-se, nunca se apaga. */
export interface CentroDeCusto {
  id: string
  nome: string
  codigo?: string | null
  tipo?: TipoDeCentroDeCusto | null
  paiId?: string | null
  responsavelUid?: string | null
  responsavelNome?: string | null
  descricao?: string | null
  ativo?: boolean
}

/**
 * A record without `ativo` counts as active; only an explicit false archives it.
 */
export const centroAtivo = ({ ativo }: CentroDeCusto): boolean => ativo !== false

/**
 * Centres without a code go last: the subtraction gives 1 when just `a` lacks one. Equal codes are
 * settled by name.
 */
const pelaOrdem = (a: CentroDeCusto, b: CentroDeCusto) =>
  Number(!a.codigo) - Number(!b.codigo) || compararTexto(a.codigo, b.codigo) || compararTexto(a.nome, b.nome)

/**
 * A centre that names itself as its parent is not counted as its own child.
 */
export const filhosDoCentro = (id: string, centros: readonly CentroDeCusto[]): CentroDeCusto[] =>
  centros.filter(centro => centro.paiId === id && centro.id !== id)

export interface LinhaDaArvore {
  centro: CentroDeCusto
  nivel: 0 | 1
  filhos: number
}

export function arvoreDosCentros(centros: readonly CentroDeCusto[]): LinhaDaArvore[] {
  const ordenados = centros.toSorted(pelaOrdem)
  // Lets a centre whose parent is not in the list come out as a root instead of vanishing.
  const ids = new Set(centros.map(({ id }) => id))
  return ordenados
    .filter(({ paiId }) => !paiId || !ids.has(paiId))
    .flatMap((raiz): LinhaDaArvore[] => {
      const filhos = filhosDoCentro(raiz.id, ordenados)
      return [
        { centro: raiz, nivel: 0, filhos: filhos.length },
        ...filhos.map((centro): LinhaDaArvore => ({ centro, nivel: 1, filhos: 0 })),
      ]
    })
}

export function rotuloDoCentro(id: string | null | undefined, centros: readonly CentroDeCusto[]): string | null {
  const centro = centros.find(um => um.id === id)
  if (!centro) return null
  const pai = centros.find(um => um.id === centro.paiId)
  return `${centro.codigo ? `${centro.codigo} · ` : ''}${pai ? `${pai.nome} › ` : ''}${centro.nome}`
}

/**
 * Archived centres leave after the tree is built, so an active child keeps its place, and its
 * label still finds the archived parent's name in the full list: "10.x · Frota › Carros".
 */
export const centrosParaEscolha = (centros: readonly CentroDeCusto[]): (CentroDeCusto & { rotulo: string })[] =>
  arvoreDosCentros(centros)
    .filter(({ centro }) => centroAtivo(centro))
    .map(({ centro }) => ({ ...centro, rotulo: rotuloDoCentro(centro.id, centros)! }))

export const centroEFilhos = (id: string, centros: readonly CentroDeCusto[]): Set<string> =>
  new Set([id, ...filhosDoCentro(id, centros).map(filho => filho.id)])
