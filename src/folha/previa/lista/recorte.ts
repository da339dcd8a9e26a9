/*
 * Narrows, groups, names and totals the lines of the monthly preview. One table of groupings says
 * how to get a key from a line, how to name it and where a line without a key goes; the filter
 * options, the filtering and the groups read that same table, so an id picked in a filter matches
 * the id of the group. Names come from lookup functions passed in by the caller, with a fallback
 * text for an id they don't know. The functions keep no state: lines go in, and new arrays,
 * objects or texts come out.
 */
import { formatarNomeDeCargo, normalizarNomeDeCargo } from '@/cadastro/cargos/nomeDeCargo'
import { agruparPor } from '@/data/empresa/agruparPor'
import { somaDe } from '@/data/empresa/somaDe'
import { seNaoVeio } from '@/data/leituras/recebeTudo'
import { compararTexto } from '@/data/texto/basico'
import { textoCasa } from '@/data/ui/listas/busca'
import { filtrarPorValores, type OpcaoDeFiltro, opcoesDistintas } from '@/data/ui/listas/opcoes'
import { seNaoTemPosto } from '@/escalas/jornada/semPosto'
import { SEM_ALOCACAO } from '../../calculo/pessoaDaPrevia'
import { ID_SEM_POSTO } from '../checkupDoMes'
import type { LinhaDaPrevia } from './linhasDaPrevia'
import { MARCADORES } from './marcadores'

/**
 * An empty string means the field is not in use: the summary skips it, and an empty search lets
 * the lines through.
 */
export const SEM_FILTROS = { postoId: '', clienteId: '', empresaId: '', funcao: '', situacao: '', busca: '' }

export type FiltrosDaPrevia = typeof SEM_FILTROS

export type NomesDaPrevia = Record<'posto' | 'cliente' | 'empresa', (id: string) => string | undefined>

/**
 * Just the fields read here, so the functions also accept lines that lack the rest of
 * `LinhaDaPrevia`.
 */
type Linha = Pick<LinhaDaPrevia, 'func' | 'postoId' | 'postoNome' | 'clienteId' | 'empresaId' | 'marcadores'> & {
  r: Pick<LinhaDaPrevia['r'], 'liquido' | 'custoTotal'>
}

export interface Agrupamento {
  rotulo: string
  /**
   * May be null, undefined or blank; such lines fall under `semChave`.
   */
  chave: (linha: Linha) => string | null | undefined
  nome: (chave: string, linha: Linha, nomes: NomesDaPrevia) => string
  semChave: OpcaoDeFiltro
}

export const AGRUPAMENTOS = {
  posto: {
    rotulo: 'posto',
    chave: ({ postoId }) => postoId,
    nome: (id, _, nomes) => nomes.posto(id) ?? seNaoVeio('postos', 'posto removido'),
    semChave: {
      id: ID_SEM_POSTO,
      // A getter, so the text is worked out at each read instead of being fixed when the module
      // loads.
      get nome() {
        return seNaoTemPosto(SEM_ALOCACAO)
      },
    },
  },
  cliente: {
    rotulo: 'cliente',
    chave: ({ clienteId }) => clienteId,
    nome: (id, _, nomes) => nomes.cliente(id) ?? seNaoVeio('clientes', 'cliente removido'),
    semChave: { id: 'sem-cliente', nome: 'Sem cliente' },
  },
  cargo: {
    rotulo: 'cargo',
    // The key is the normalized job name while the label is formatted from the text on the record,
    // so spellings that normalize to the same key share one option and one group.
    chave: ({ func }) => normalizarNomeDeCargo(func.cargo),
    nome: (_, { func }) => formatarNomeDeCargo(func.cargo ?? ''),
    semChave: { id: 'sem-cargo', nome: 'Sem cargo' },
  },
} satisfies Record<string, Agrupamento>

/**
 * `||` and not `??`, because a key made of spaces trims to '' and must also fall to `semChave`: '
 * ' gives 'sem-cargo' in the job grouping. With `??` it would become a nameless group of its own.
 */
const idNo = ({ chave, semChave }: Agrupamento, linha: Linha): string => chave(linha)?.trim() || semChave.id

export function opcoesDosFiltros(linhas: readonly Linha[], nomes: NomesDaPrevia) {
  // The entry for lines without a key is added last, and only if some line needs it. The test
  // trims just as `idNo` does, so the option appears exactly when choosing it would find someone.
  const de = (agrupamento: Agrupamento) => [
    ...opcoesDistintas(linhas, agrupamento.chave, (id, linha) => agrupamento.nome(id, linha, nomes)),
    ...(linhas.some(linha => !agrupamento.chave(linha)?.trim()) ? [agrupamento.semChave] : []),
  ]
  return {
    postos: de(AGRUPAMENTOS.posto),
    clientes: de(AGRUPAMENTOS.cliente),
    funcoes: de(AGRUPAMENTOS.cargo),
    empresas: opcoesDistintas(linhas, ({ empresaId }) => empresaId, nomes.empresa, 'empresa sem cadastro'),
    situacoes: MARCADORES.flatMap(({ id, nome }) => {
      // Counted over the lines received, so the caller decides whether the number reflects other
      // filters. A marker nobody has is left out; one that 4 people have gets "(4)" after its
      // name.
      const quantos = linhas.filter(({ marcadores }) => marcadores.includes(id)).length
      return quantos ? { id, nome: `${nome} (${quantos})`, quantos } : []
    }),
  }
}

export type OpcoesDosFiltros = ReturnType<typeof opcoesDosFiltros>

/**
 * Post, client and job compare the result of `idNo`, which is what lets 'sem-cliente' or
 * 'sem-cargo' be chosen like a normal value. The text search runs afterwards on what is left, and
 * a search made only of spaces is ignored.
 */
export const filtrarLinhas = <L extends Linha>(linhas: readonly L[], filtros: FiltrosDaPrevia): L[] =>
  filtrarPorValores(linhas, [
    { valor: filtros.postoId, de: linha => idNo(AGRUPAMENTOS.posto, linha) },
    { valor: filtros.clienteId, de: linha => idNo(AGRUPAMENTOS.cliente, linha) },
    { valor: filtros.funcao, de: linha => idNo(AGRUPAMENTOS.cargo, linha) },
    { valor: filtros.empresaId, de: ({ empresaId }) => empresaId },
    { valor: filtros.situacao, de: ({ marcadores }) => marcadores },
  ]).filter(
    ({ func, postoNome }) =>
      !filtros.busca.trim() || textoCasa(filtros.busca, func.nome, func.matricula, func.cargo, postoNome),
  )

/**
 * Puts the active filters into words, or gives null when there are none. With situacao 'noturno'
 * and busca ' ana ' the result is "Com adicional noturno · busca “ana”"; the marker name comes
 * from `MARCADORES`, not from the options, so it carries no count. The `semChave` entries are
 * added to the post and client lists because the options leave them out when no line needs them,
 * and a chosen filter must still show its name.
 */
export function resumoDosFiltros(filtros: FiltrosDaPrevia, opcoes: OpcoesDosFiltros): string | null {
  const nomeEm = (lista: readonly OpcaoDeFiltro[], id: string, senao: string) =>
    id && (lista.find(opcao => opcao.id === id)?.nome ?? senao)
  const busca = filtros.busca.trim()
  const partes = [
    nomeEm([...opcoes.postos, AGRUPAMENTOS.posto.semChave], filtros.postoId, seNaoVeio('postos', 'posto removido')),
    nomeEm(
      [...opcoes.clientes, AGRUPAMENTOS.cliente.semChave],
      filtros.clienteId,
      seNaoVeio('clientes', 'cliente removido'),
    ),
    nomeEm(opcoes.empresas, filtros.empresaId, 'empresa'),
    nomeEm(opcoes.funcoes, filtros.funcao, filtros.funcao),
    nomeEm(MARCADORES, filtros.situacao, filtros.situacao),
    busca && `busca “${busca}”`,
  ]
  return partes.filter(Boolean).join(' · ') || null
}

export const totaisDe = (linhas: readonly Linha[]) => ({
  pessoas: linhas.length,
  comAlerta: linhas.filter(({ marcadores }) => marcadores.includes('com-alerta')).length,
  liquido: somaDe(linhas, ({ r }) => r.liquido),
  custo: somaDe(linhas, ({ r }) => r.custoTotal),
})

/**
 * Returns the groups with their totals, ready to show. Naming uses the first line of the group, so
 * it relies on `agruparPor` giving no empty group; if the name comes out empty, the `semChave`
 * name takes its place.
 */
export function agruparPessoas<L extends Linha>(linhas: readonly L[], agrupamento: Agrupamento, nomes: NomesDaPrevia) {
  const { semChave } = agrupamento
  // Gives 1 for the group without a key and 0 for the rest, so the subtraction in the sort puts
  // that group at the end whatever its name. Ties go by name and then by id, which keeps the order
  // stable between groups of the same name.
  const ultimo = (id: string) => Number(id === semChave.id)
  return [...agruparPor(linhas, linha => idNo(agrupamento, linha))]
    .map(([id, itens]) => ({
      id,
      itens,
      ...totaisDe(itens),
      nome: (!ultimo(id) && agrupamento.nome(id, itens[0]!, nomes)) || semChave.nome,
    }))
    .sort((a, b) => ultimo(a.id) - ultimo(b.id) || compararTexto(a.nome, b.nome) || compararTexto(a.id, b.id))
}

export type GrupoDaPrevia = ReturnType<typeof agruparPessoas<LinhaDaPrevia>>[number]
