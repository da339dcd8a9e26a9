/*
 * Turns the filters in force into the sentences that head a report. FRASES keeps one function per
 * filter key, and descreverFiltros runs those the report declares, passing the filter values and
 * the means to turn ids into names. A function answers false when its filter is empty, and that
 * sentence is left out.
 */
import { diaBr } from '@/data/calendario/textos'
import { descreverPeriodo } from '@/data/ui/listas/periodo'
import { rotuloDaCategoria } from '../saldos/vocabulario'
import type { ChaveDoFiltro } from './catalogo'
import { nomeDoLocal } from './construtores/comum'
import { AGRUPAMENTOS } from './construtores/consumo'
import { corteDosParados } from './construtores/parados'
import { rotuloDaEspecie } from './construtores/porUsuario'
import { JANELAS } from './construtores/validades'
import type { DadosDosRelatorios, RecorteDoRelatorio } from './modelo'

export interface NomesDosFiltros extends Pick<DadosDosRelatorios, 'hoje' | 'locais'> {
  cliente: (id: string) => string
  posto: (id: string) => string
  pessoa: (id: string) => string
  usuario: (id: string) => string
}

/**
 * False means there is nothing to say; the sentence is then skipped.
 */
type Frase = (recorte: RecorteDoRelatorio, nomes: NomesDosFiltros) => string | false

/** Na ordem em que o papel os lista. */
const FRASES: Readonly<Record<ChaveDoFiltro, Frase>> = {
  periodo: ({ periodo }, { hoje }) => `Período: ${descreverPeriodo(periodo, hoje)}`,
  // Only a day before today counts as a past position; an empty date, today or a later day all
  // read as today's.
  data: ({ data }, { hoje }) => (data && data < hoje ? `Posição em ${diaBr(data)}` : 'Posição de hoje'),
  local: ({ localId }, { locais }) => !!localId && `Almoxarifado: ${nomeDoLocal(localId, locais)}`,
  categoria: ({ categoria }) => !!categoria && `Categoria: ${rotuloDaCategoria(categoria)}`,
  cliente: ({ clienteId }, { cliente }) => !!clienteId && `Cliente: ${cliente(clienteId)}`,
  posto: ({ postoId }, { posto }) => !!postoId && `Posto: ${posto(postoId)}`,
  pessoa: ({ pessoaId }, { pessoa }) => !!pessoaId && `Pessoa: ${pessoa(pessoaId)}`,
  // Grouping by item already gives one line per item, so the "detalhado por item" ending is
  // dropped there even with detalhar on.
  agrupar: ({ agrupar, detalhar }) =>
    `Agrupado por: ${AGRUPAMENTOS[agrupar].rotulo.toLowerCase()}${detalhar && agrupar !== 'item' ? ', detalhado por item' : ''}`,
  // The filter is free text, so the number shown comes from corteDosParados and not from the raw
  // field.
  dias: ({ dias }) => `Sem saída há ${corteDosParados(dias)} dias ou mais`,
  destinoTipo: ({ destinoTipo }) => !!destinoTipo && (destinoTipo === 'pessoa' ? 'Só pessoas' : 'Só postos'),
  soAtrasados: ({ soAtrasados }) => soAtrasados && 'Só atrasados',
  soComprar: ({ soComprar }) => (soComprar ? 'Só o que precisa comprar' : 'Todos os itens'),
  usuario: ({ usuario }, nomes) => !!usuario && `Usuário: ${nomes.usuario(usuario)}`,
  tipoDoc: ({ tipoDoc }) => !!tipoDoc && `Tipo: ${rotuloDaEspecie(tipoDoc)}`,
  validade: ({ validadeDe, janelaValidade }) =>
    `${validadeDe === 'ca' ? 'CA de EPI' : 'Lotes'} · ${JANELAS[janelaValidade]}`,
  // A search made of spaces alone is treated as empty.
  busca: ({ busca }) => !!busca.trim() && `Busca: "${busca.trim()}"`,
}

/**
 * The order comes from the keys of FRASES, not from filtros: ['busca', 'periodo'] still lists the
 * period first. With an empty search, false becomes [] and flatMap leaves just the period.
 */
export const descreverFiltros = (
  filtros: readonly ChaveDoFiltro[],
  recorte: RecorteDoRelatorio,
  nomes: NomesDosFiltros,
): string[] =>
  (Object.keys(FRASES) as ChaveDoFiltro[])
    .filter(chave => filtros.includes(chave))
    .flatMap(chave => FRASES[chave](recorte, nomes) || [])
