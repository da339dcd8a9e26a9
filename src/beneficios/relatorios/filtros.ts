/*
 * Holds the rules for filtering and grouping the facts and for putting the chosen filters into
 * words. A single table ties each filter to its label, to the fact's field it compares and to the
 * name shown, and the filter test, the option lists, the groups and the summary text all read from
 * it. An empty string means that a filter is off throughout. Reports that cannot apply some filter
 * declare it by its written name, which is later matched against the filters in use to build a
 * warning.
 */
import type { Mes } from '@/data/calendario/dias'
import { mesBr } from '@/data/calendario/textos'
import { compararTexto } from '@/data/texto/basico'
import { textoCasa } from '@/data/ui/listas/busca'
import type { OpcaoDeFiltro } from '@/data/ui/listas/opcoes'
import { ROTULOS_DOS_BENEFICIOS } from '../pedidos/estados'
import type { Agrupamento, CampoDoFiltro, FatoDoRelatorio, FiltrosDoRelatorio } from './tipos'

type Fato = FatoDoRelatorio

/**
 * `satisfies` makes the compiler demand an entry for each CampoDoFiltro and a real field of the
 * fact as id, while keeping the literal types. The order of the keys is also the order of the
 * filters in the summary text.
 */
const CAMPOS = {
  empresa: { rotulo: 'Empresa', id: 'empresaId', nome: f => f.empresaNome },
  posto: { rotulo: 'Posto', id: 'postoId', nome: f => f.postoNome },
  cliente: { rotulo: 'Cliente', id: 'clienteId', nome: f => f.clienteNome },
  contrato: { rotulo: 'Contrato', id: 'contratoId', nome: f => f.contratoNome },
  cargo: { rotulo: 'Cargo', id: 'cargo', nome: f => f.cargo },
  convencao: { rotulo: 'Convenção', id: 'convencao', nome: f => f.convencao },
  escala: { rotulo: 'Escala', id: 'escala', nome: f => f.escala },
  situacao: { rotulo: 'Situação', id: 'situacao', nome: f => f.situacao },
  operadora: { rotulo: 'Operadora', id: 'operadora', nome: f => `${f.operadoraNome} (${f.beneficio})` },
  beneficio: { rotulo: 'Benefício', id: 'beneficio', nome: f => ROTULOS_DOS_BENEFICIOS[f.beneficio] },
} as const satisfies Record<CampoDoFiltro, { rotulo: string; id: keyof Fato; nome: (fato: Fato) => string }>

export const CAMPOS_DO_FILTRO = Object.keys(CAMPOS) as CampoDoFiltro[]

export const ROTULOS_DOS_GRUPOS = {
  ...Object.fromEntries(CAMPOS_DO_FILTRO.map(campo => [campo, CAMPOS[campo].rotulo])),
  competencia: 'Competência',
  pessoa: 'Pessoa',
} as Record<Agrupamento, string>

export const MOVIMENTOS = {
  admitidos: 'Só admitidos no período',
  desligados: 'Só desligados no período',
  movimentados: 'Admitidos ou desligados no período',
}

/**
 * Has no period: `de` and `ate` must come from whoever builds the complete filters.
 */
export const SEM_FILTROS = {
  ...(Object.fromEntries(CAMPOS_DO_FILTRO.map(campo => [campo, ''])) as Record<CampoDoFiltro, string>),
  movimento: '' as const,
  divergencia: false,
  busca: '',
  incluirNaoPagos: false,
}

/** Um dia ou um mês. */
export const noPeriodo = (quando: string | null | undefined, { de, ate }: { de: Mes; ate: Mes }): boolean =>
  !!quando && quando.slice(0, 7) >= de && quando.slice(0, 7) <= ate

/** Aplica só os filtros de que o registro traz o campo. */
export const passaNosFiltros = (registro: Partial<Fato>, filtros: FiltrosDoRelatorio): boolean =>
  CAMPOS_DO_FILTRO.every(campo => {
    const { id } = CAMPOS[campo]
    // The test is on the presence of the key, not on its value: a record without the field passes,
    // but one that has it as undefined fails an active filter.
    return !filtros[campo] || !(id in registro) || registro[id] === filtros[campo]
  }) &&
  (!filtros.busca || !('nome' in registro) || textoCasa(filtros.busca, registro.nome, registro.cpf))

export function passaNoMovimento(pessoa: Pick<Fato, 'admissao' | 'desligamento'>, filtros: FiltrosDoRelatorio) {
  // Only year and month are compared, both ends included: from 2024-03 to 2024-05, an admission on
  // 2024-05-20 is in. A missing date is never in the period.
  const admitidos = noPeriodo(pessoa.admissao, filtros)
  const desligados = noPeriodo(pessoa.desligamento, filtros)
  return { '': true, admitidos, desligados, movimentados: admitidos || desligados }[filtros.movimento]
}

/**
 * A nonzero balance is enough by itself. Otherwise a closing is needed, either without time
 * records or with different amounts, such as 20000 expected and 18000 realized. filtrarFatos
 * passes no balance, so there the closing alone decides.
 */
export const temDivergencia = ({ apurada }: Fato, saldo = 0): boolean =>
  saldo !== 0 || (!!apurada && (!!apurada.semPonto || apurada.realizadoCentavos !== apurada.previstoCentavos))

export const filtrarFatos = (fatos: readonly Fato[], filtros: FiltrosDoRelatorio): Fato[] =>
  fatos.filter(
    fato =>
      passaNosFiltros(fato, filtros) &&
      passaNoMovimento(fato, filtros) &&
      (!filtros.divergencia || temDivergencia(fato)),
  )

export function opcoesDosFiltros(fatos: readonly Fato[]) {
  // The Map leaves one option per id, named after the last fact that has it. Empty ids are dropped
  // because choosing one would be the same as having no filter.
  const opcoes = ({ id, nome }: (typeof CAMPOS)[CampoDoFiltro]) =>
    Array.from(new Map(fatos.map(fato => [fato[id], fato])), ([id, fato]) => ({ id, nome: nome(fato) }))
      .filter(({ id }) => id)
      .sort((a, b) => compararTexto(a.nome, b.nome))
  return Object.fromEntries(CAMPOS_DO_FILTRO.map(campo => [campo, opcoes(CAMPOS[campo])])) as Record<
    CampoDoFiltro,
    OpcaoDeFiltro[]
  >
}

export function grupoDoFato(fato: Fato, agrupar: Agrupamento): OpcaoDeFiltro {
  // The raw month is kept as the name too; no formatting is applied here.
  if (agrupar === 'competencia') return { id: fato.competencia, nome: fato.competencia }
  if (agrupar === 'pessoa') return { id: fato.funcionarioId, nome: fato.nome }
  const { id, nome } = CAMPOS[agrupar]
  // One operator may serve more than one benefit, and the name shown includes the benefit, so its
  // group id does too. The other fields group by the same id they are filtered by.
  return { id: agrupar === 'operadora' ? `${fato.beneficio}:${fato.operadora}` : fato[id], nome: nome(fato) }
}

/**
 * Without a name in `nomes` the filter's raw value is written. Filters that are off leave falsy
 * items, removed before joining.
 */
export const textoDoRecorte = (filtros: FiltrosDoRelatorio, nomes: Partial<Record<CampoDoFiltro, string>> = {}) =>
  [
    `Período: ${mesBr(filtros.de)} a ${mesBr(filtros.ate)}`,
    ...CAMPOS_DO_FILTRO.map(campo => filtros[campo] && `${CAMPOS[campo].rotulo}: ${nomes[campo] || filtros[campo]}`),
    filtros.movimento && MOVIMENTOS[filtros.movimento],
    filtros.divergencia && 'Só com divergência',
    filtros.busca && `Busca: "${filtros.busca}"`,
    filtros.incluirNaoPagos && 'Inclui pedidos ainda não aprovados',
  ]
    .filter(Boolean)
    .join(' · ')

/**
 * These words are both what a report declares through semAplicar and what avisoDosIgnorados looks
 * for, so the two must read them from here. Company and incluirNaoPagos are absent and cannot be
 * declared as ignored.
 */
const NOMES_DOS_FILTROS = {
  posto: 'posto',
  cliente: 'cliente',
  contrato: 'contrato',
  cargo: 'cargo',
  convencao: 'convenção',
  escala: 'escala',
  situacao: 'situação da pessoa',
  operadora: 'operadora',
  beneficio: 'benefício',
  movimento: 'admitidos/desligados',
  divergencia: 'divergência',
  busca: 'busca',
  de: 'período',
}

type Ignoravel = keyof typeof NOMES_DOS_FILTROS

export const semAplicar = (...filtros: Ignoravel[]): string[] => filtros.map(filtro => NOMES_DOS_FILTROS[filtro])

export function avisoDosIgnorados(ignora: readonly string[] = [], filtros: FiltrosDoRelatorio): string[] {
  // Only a filter that is both in use and ignored is named: with "posto" and "busca" ignored but
  // an empty search, the warning mentions just "posto". The period is skipped even if a report
  // declares it.
  const emUso = Object.entries(NOMES_DOS_FILTROS).flatMap(([filtro, nome]) =>
    filtro !== 'de' && filtros[filtro as Ignoravel] && ignora.includes(nome) ? nome : [],
  )
  return emUso.length ? [`Este relatório não aplica o(s) filtro(s): ${emUso.join(', ')}.`] : []
}
