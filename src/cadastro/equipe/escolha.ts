/*
 * Turns a choice of people into the list it reaches, and gives each person the line of text shown
 * and searched with the name. A hand-picked choice goes straight from ids to people; the other
 * modes narrow the staff by the refinement first, then, for a client or a post, by where each
 * person is placed. Both paths end in the same sort by name. The only state kept between calls is
 * the cache of detail lines, keyed by the person object.
 */
import type { Dia } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { compararTexto } from '@/data/texto/basico'
import { buscarEOrdenar } from '@/data/ui/listas/busca'
import { filtrarPorValores } from '@/data/ui/listas/opcoes'
import { type FichaComSituacao, situacaoNaData } from '../situacaoDaPessoa'
import type { SituacaoDaFicha } from '../tipos'

export interface LotacaoDaEscolha {
  postoId: string
  postoNome: string
  clienteId: string
  clienteNome: string
}

export interface PessoaDaEscolha {
  ficha: FichaComSituacao & { id: string; nome?: string; empresaId?: string; cargo?: string; matricula?: string }
  principal?: LotacaoDaEscolha | null
  lotacoes?: readonly LotacaoDaEscolha[]
  jornada?: string | null
}

export const MODOS_DA_ESCOLHA = [
  { valor: 'cliente', rotulo: 'Por cliente' },
  { valor: 'posto', rotulo: 'Por posto' },
  { valor: 'todos', rotulo: 'Todo o quadro' },
  { valor: 'manual', rotulo: 'Escolher pessoas' },
] as const

export const SITUACOES_DA_ESCOLHA: readonly SituacaoDaFicha[] = ['Ativo', 'Férias', 'Afastado', 'Desligado']

export type ModoDaEscolha = (typeof MODOS_DA_ESCOLHA)[number]['valor']

/** "" não refina. */
export interface RefinoDaEscolha {
  empresaId: string
  funcao: string
  jornada: string
  situacao: string
}

export interface EscolhaDePessoas {
  modo: ModoDaEscolha
  clienteId: string
  postoIds: readonly string[]
  ids: readonly string[]
  refino: RefinoDaEscolha
}

export const SEM_REFINO: RefinoDaEscolha = { empresaId: '', funcao: '', jornada: '', situacao: '' }
export const ESCOLHA_VAZIA: EscolhaDePessoas = {
  modo: 'cliente',
  clienteId: '',
  postoIds: [],
  ids: [],
  refino: SEM_REFINO,
}

/** Sem ninguém, a escolha por fazer. */
export const escolhaDe = (ids: readonly string[]): EscolhaDePessoas =>
  ids.length ? { ...ESCOLHA_VAZIA, modo: 'manual', ids } : ESCOLHA_VAZIA

/**
 * A blank or missing cargo gets a label of its own, so the refinement can select those people by
 * 'Sem função', which '' could not do because it means no filter.
 */
export const funcaoDaPessoa = ({ ficha }: PessoaDaEscolha): string => ficha.cargo?.trim() || 'Sem função'
export const jornadaDaPessoa = ({ jornada }: PessoaDaEscolha): string => jornada?.trim() || 'Sem escala'

/**
 * The principal counts only when the list is empty; a person with neither matches no client and no
 * post.
 */
const lotacoesDaPessoa = ({ principal, lotacoes = [] }: PessoaDaEscolha): readonly LotacaoDaEscolha[] => {
  if (lotacoes.length > 0) return lotacoes
  return principal ? [principal] : []
}

function refinarPessoas<P extends PessoaDaEscolha>(
  pessoas: readonly P[],
  refino?: Partial<RefinoDaEscolha> | null,
  dia: Dia = hoje(),
): P[] {
  return filtrarPorValores(pessoas, [
    { valor: refino?.empresaId, de: ({ ficha }) => ficha.empresaId ?? '' },
    { valor: refino?.funcao, de: funcaoDaPessoa },
    { valor: refino?.jornada, de: jornadaDaPessoa },
    { valor: refino?.situacao, de: ({ ficha }) => situacaoNaData(ficha, dia) },
  ])
}

/**
 * An empty postoIds means opposite things: under 'cliente' it takes in every post of that client,
 * under 'posto' it matches nobody. The test against '' keeps a choice with no client yet from
 * matching a lotação whose clienteId is also empty.
 */
const NO_LUGAR: Record<'cliente' | 'posto', (escolha: EscolhaDePessoas) => (lotacao: LotacaoDaEscolha) => boolean> = {
  cliente:
    ({ clienteId, postoIds }) =>
    lotacao =>
      clienteId !== '' &&
      lotacao.clienteId === clienteId &&
      (postoIds.length === 0 || postoIds.includes(lotacao.postoId)),
  posto:
    ({ postoIds }) =>
    lotacao =>
      postoIds.includes(lotacao.postoId),
}

/** Quem a escolha alcança, por nome: serve à contagem na tela e ao que se faz com ela. */
export function pessoasDaEscolha<P extends PessoaDaEscolha>(
  pessoas: readonly P[],
  escolha: EscolhaDePessoas,
  dia: Dia = hoje(),
): P[] {
  const escolhidas = () => {
    // Manual mode skips both the refinement and the day, so someone 'Desligado' who was picked by
    // hand stays in. Ids absent from pessoas drop out silently.
    if (escolha.modo === 'manual') {
      const ids = new Set(escolha.ids)
      return pessoas.filter(({ ficha }) => ids.has(ficha.id))
    }
    const refinadas = refinarPessoas(pessoas, escolha.refino, dia)
    if (escolha.modo === 'todos') return refinadas
    const noLugar = NO_LUGAR[escolha.modo](escolha)
    return refinadas.filter(pessoa => lotacoesDaPessoa(pessoa).some(noLugar))
  }
  return escolhidas().sort((a, b) => compararTexto(a.ficha.nome, b.ficha.nome))
}

const detalhes = new WeakMap<PessoaDaEscolha, string>()

/** Função, matrícula, postos e clientes numa linha: é o que se lê embaixo do nome e o que a busca também procura. */
export function detalheDaPessoa(pessoa: PessoaDaEscolha): string {
  let detalhe = detalhes.get(pessoa)
  // Compared with undefined because '' is a valid cached result, for a person with nothing to
  // show.
  if (detalhe === undefined) {
    const { ficha, principal } = pessoa
    // The principal goes first and usually turns up again among the lotações; the Set below
    // removes the repeat. Cargo 'ASG', matrícula '12' and one post 'Portaria' of client 'Alfa'
    // give 'ASG · mat. 12 · Portaria · Alfa'.
    const lugares = [principal, ...lotacoesDaPessoa(pessoa)].flatMap(l => (l ? [l.postoNome, l.clienteNome] : []))
    const partes = [ficha.cargo?.trim(), ficha.matricula && `mat. ${ficha.matricula}`, ...lugares]
    detalhe = [...new Set(partes)].filter(Boolean).join(' · ')
    detalhes.set(pessoa, detalhe)
  }
  return detalhe
}

export const buscarPessoas = <P extends PessoaDaEscolha>(pessoas: readonly P[], busca: string): P[] =>
  buscarEOrdenar(pessoas, busca, ({ ficha }) => ficha.nome, { extraDe: detalheDaPessoa })
