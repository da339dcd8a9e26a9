/*
 * Builds the filter controls of the asset list, split into the main ones and the rest. Options
 * come either from the fixed lists in FIXOS or from the data the caller passes in
 * ListasDosFiltros, and both go through the same inner builder. Nothing here holds state or
 * filters any bem: each definition answers a choice with a new filter object derived from
 * filtroAtual, which the caller must store and pass back in to get up-to-date definitions.
 */
import { compararTexto } from '@/data/texto/basico'
import type { OpcaoDeFiltro } from '@/data/ui/listas/opcoes'
import type { FiltrosDoPatrimonio } from '../bens/filtrarAtivos'
import { rotulosDaCriticidade, rotulosDaPropriedade, rotulosDosEstadosDoAtivo } from '../bens/vocabulario'
import type { Ativo } from '../tipos'

export interface DefinicaoDeFiltro {
  rotulo: string
  chave: keyof FiltrosDoPatrimonio
  opcoes: readonly OpcaoDeFiltro[]
  /**
   * The options already arrive sorted by name when this is true; when false their order carries
   * meaning, as in 30, 60, 90 days.
   */
  ordenar: boolean
  /** O filtro com a opção escolhida; a vazia tira a chave. */
  mudar: (opcao: string) => FiltrosDoPatrimonio
}

export interface ListasDosFiltros {
  tipos: readonly string[]
  postos: readonly OpcaoDeFiltro[]
  pessoas: readonly OpcaoDeFiltro[]
  clientes: readonly OpcaoDeFiltro[]
  fornecedores: readonly string[]
}

/** Quem pode ter um bem, e quem já saiu e ainda tem algum: é dele que mais se procura. */
export function responsaveis(pessoas: readonly OpcaoDeFiltro[], ativos: readonly Ativo[]): OpcaoDeFiltro[] {
  // Keyed by id, so a person holding several bens appears once. The registered name wins over the
  // posseNome written on a bem, and those found just through a bem come after the registered ones.
  const todos = new Map(pessoas.map(({ id, nome }) => [id, nome]))
  for (const { posseTipo, posseId, posseNome } of ativos)
    if (posseTipo === 'pessoa' && posseId && !todos.has(posseId)) todos.set(posseId, posseNome || 'Sem nome')
  return [...todos].map(([id, nome]) => ({ id, nome }))
}

/**
 * Passing ids both picks the options and sets their order; without it, the order is that of the
 * keys in nomes.
 */
const opcoes = (nomes: Readonly<Record<string, string>>, ids = Object.keys(nomes)): OpcaoDeFiltro[] =>
  ids.map(id => ({ id, nome: nomes[id]! }))
/**
 * Types and suppliers have no id of their own, so the name itself is the value the filter stores.
 */
const doMesmoNome = (nomes: readonly string[]): OpcaoDeFiltro[] => nomes.map(nome => ({ id: nome, nome }))

// Um objeto com chaves em algarismos as poria na ordem dos números.
const lista = (...pares: [id: string, nome: string][]): OpcaoDeFiltro[] => pares.map(([id, nome]) => ({ id, nome }))

/**
 * satisfies checks each key against FiltrosDoPatrimonio yet keeps the exact set of keys, so fixo
 * accepts just those that have a list here.
 */
const FIXOS = {
  estado: opcoes(rotulosDosEstadosDoAtivo, ['disponivel', 'em-uso', 'manutencao', 'extraviado', 'baixado']),
  posseTipo: lista(
    ['posto', 'No posto'],
    ['pessoa', 'Com pessoa'],
    ['almoxarifado', 'No almoxarifado'],
    ['terceiro', 'Com terceiro'],
  ),
  propriedade: opcoes(rotulosDaPropriedade),
  vencendo: lista(
    ['vencido', 'Vencido'],
    ['30', 'Vence em 30 dias'],
    ['60', 'Vence em 60 dias'],
    ['90', 'Vence em 90 dias'],
  ),
  garantia: lista(
    ['vigente', 'Vigente'],
    ['vencendo', 'Vence em 60 dias'],
    ['vencida', 'Vencida'],
    ['sem', 'Sem garantia'],
  ),
  semConferir: lista(
    ['nunca', 'Nunca conferido'],
    ['30', 'Mais de 30 dias'],
    ['60', 'Mais de 60 dias'],
    ['90', 'Mais de 90 dias'],
  ),
  parado: lista(['30', '30 dias'], ['90', '90 dias'], ['180', '180 dias']),
  termo: lista(['com', 'Com termo'], ['sem', 'Sem termo']),
  perda: lista(
    ['tudo', 'Todas as perdas'],
    ['12m', 'Nos últimos 12 meses'],
    ['extraviado', 'Extraviados'],
    ['baixado', 'Baixados como perda'],
  ),
  criticidade: opcoes(rotulosDaCriticidade),
  faltando: lista(
    ['foto', 'Foto'],
    ['nota', 'Nota fiscal'],
    ['serie', 'Série ou IMEI'],
    ['valor', 'Valor'],
    ['fornecedor', 'Fornecedor'],
    ['etiqueta', 'Etiqueta impressa'],
  ),
} satisfies Partial<Record<keyof FiltrosDoPatrimonio, OpcaoDeFiltro[]>>

export function filtrosDoAcervo(
  filtroAtual: FiltrosDoPatrimonio,
  { tipos, postos, pessoas, clientes, fornecedores }: ListasDosFiltros,
): { principais: DefinicaoDeFiltro[]; outros: DefinicaoDeFiltro[] } {
  const filtro = (
    rotulo: string,
    chave: keyof FiltrosDoPatrimonio,
    todas: readonly OpcaoDeFiltro[],
    ordenar = false,
  ): DefinicaoDeFiltro => ({
    rotulo,
    chave,
    ordenar,
    opcoes: ordenar ? todas.toSorted((a, b) => compararTexto(a.nome, b.nome)) : todas,
    mudar(opcao) {
      // The old value is dropped before the new one goes in. From { categoria: 'Rádio HT', estado:
      // 'em-uso' }, choosing 'baixado' for estado gives { categoria: 'Rádio HT', estado: 'baixado'
      // }, and choosing '' gives { categoria: 'Rádio HT' }.
      const { [chave]: _, ...outros } = filtroAtual
      return opcao ? { ...outros, [chave]: opcao } : outros
    },
  })
  const fixo = (rotulo: string, chave: keyof typeof FIXOS) => filtro(rotulo, chave, FIXOS[chave])
  return {
    principais: [
      filtro('Tipo', 'categoria', doMesmoNome(tipos), true),
      filtro('Posto', 'postoId', postos, true),
      fixo('Situação', 'estado'),
      filtro('Responsável', 'responsavelId', pessoas, true),
    ],
    outros: [
      filtro('Cliente', 'clienteId', clientes, true),
      fixo('Onde está', 'posseTipo'),
      fixo('De quem é', 'propriedade'),
      fixo('Vencimento', 'vencendo'),
      fixo('Garantia', 'garantia'),
      fixo('Sem conferir há', 'semConferir'),
      fixo('Parado há', 'parado'),
      fixo('Termo', 'termo'),
      fixo('Perda', 'perda'),
      fixo('Criticidade', 'criticidade'),
      filtro('Fornecedor', 'fornecedor', doMesmoNome(fornecedores), true),
      fixo('Cadastro sem', 'faltando'),
    ],
  }
}
