/*
 * Filters, orders and searches the people of the list. A chip or a `quadro` picks the group, and
 * then cargo, setor and posto narrow it. Sorting reads its values from one table, whose keys are
 * also the type of the columns. The search is prepared once for a list and then answers many
 * texts.
 */
import type { Dia } from '@/data/calendario/dias'
import { compararTexto, palavras } from '@/data/texto/basico'
import { prepararBusca } from '@/data/ui/listas/busca'
import { filtrarPorValores } from '@/data/ui/listas/opcoes'
import { type Direcao, ordenarLinhas } from '@/data/ui/listas/tabela'
import { type Chip, estaNoChip, type PessoaDaLista } from './pessoasDaLista'

export interface FiltroDaLista {
  chip: Chip | ''
  cargo: string
  setor: string
  postoId: string
  /** Vazio: quem está na equipe. */
  quadro: '' | 'saidas' | 'desligados' | 'todos'
}

export const SEM_FILTRO: FiltroDaLista = { chip: '', cargo: '', setor: '', postoId: '', quadro: '' }

const VALORES = {
  nome: ({ ficha }) => ficha.nome,
  cargo: ({ ficha }) => ficha.cargo,
  // A null posto becomes undefined, the one form of 'no value' that the sorting has to deal with.
  lotacao: ({ posto }) => posto ?? undefined,
  admissao: ({ ficha }) => ficha.admissao,
} satisfies Record<string, (pessoa: PessoaDaLista) => string | undefined>

export type ColunaDaLista = keyof typeof VALORES

export interface OrdemDaLista {
  coluna: ColunaDaLista
  direcao: Direcao
}

export const POR_NOME: OrdemDaLista = { coluna: 'nome', direcao: 'crescente' }

/**
 * From nome ascending, choosing nome again gives descending, and choosing cargo gives cargo
 * ascending.
 */
export const proximaOrdem = (atual: OrdemDaLista, coluna: ColunaDaLista): OrdemDaLista => ({
  coluna,
  direcao: atual.coluna === coluna && atual.direcao === 'crescente' ? 'decrescente' : 'crescente',
})

/** Comparar textos é caro e eles se repetem (cargos, postos): cada um ganha o seu lugar uma vez, e ordena-se por ele. */
export function ordenarPessoas(pessoas: readonly PessoaDaLista[], { coluna, direcao }: OrdemDaLista): PessoaDaLista[] {
  const valorDe = VALORES[coluna]
  // 'Vigia', 'Porteiro', 'Vigia' become two texts, with Porteiro at 0 and Vigia at 1. Empty values
  // are left out, so those people reach `ordenarLinhas` with an undefined place.
  const textos = [...new Set(pessoas.map(valorDe))].filter(texto => !!texto).sort(compararTexto)
  const lugar = new Map(textos.map((texto, i) => [texto, i]))
  return ordenarLinhas(pessoas, pessoa => lugar.get(valorDe(pessoa)), direcao)
}

const NO_QUADRO: Record<FiltroDaLista['quadro'], (pessoa: PessoaDaLista, hoje: Dia) => boolean> = {
  '': ({ desligada }) => !desligada,
  // Strictly before today: whoever leaves today is not listed yet.
  saidas: ({ saida }, hoje) => !!saida && saida < hoje,
  desligados: ({ desligada }) => desligada,
  todos: () => true,
}

export function filtrarPessoas(pessoas: readonly PessoaDaLista[], filtro: FiltroDaLista, hoje: Dia): PessoaDaLista[] {
  const { chip, quadro } = filtro
  // The chip replaces `quadro` instead of adding to it: while one is set, `NO_QUADRO` is not
  // consulted.
  const doQuadro = pessoas.filter(pessoa => (chip ? estaNoChip(pessoa, chip, hoje) : NO_QUADRO[quadro](pessoa, hoje)))
  return filtrarPorValores(doQuadro, [
    { valor: filtro.cargo, de: ({ ficha }) => ficha.cargo },
    { valor: filtro.setor, de: ({ ficha }) => ficha.setor },
    { valor: filtro.postoId, de: ({ postoId }) => postoId },
  ])
}

/** Procura as que servem; do melhor ao pior, ou na ordem que alguém escolheu. */
export function procuradorDePessoas(pessoas: readonly PessoaDaLista[]) {
  const procurar = prepararBusca(pessoas, ({ ficha }) => ficha.nome, { extraDe: ({ textoDeBusca }) => textoDeBusca })
  return (busca: string, manterOrdem: boolean): PessoaDaLista[] => {
    const achadas = procurar(busca)
    if (!manterOrdem || !palavras(busca).length) return achadas
    // Membership goes by object identity, so walking `pessoas` keeps its order: A, B, C with
    // matches C and A gives A, C.
    const entre = new Set(achadas)
    return pessoas.filter(pessoa => entre.has(pessoa))
  }
}
