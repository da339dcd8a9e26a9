/*
 * Translates the filters of a statement to and from the query string. `lerFiltros` accepts
 * whatever the address holds and replaces each missing or unknown choice with its default;
 * `filtrosParaUrl` goes the other way and leaves defaults out. Both rest on `filtrosPadrao` and on
 * the same key names, so a change to either must serve reading and writing alike. The label tables
 * also act as the lists of accepted values.
 */
import { type Dia, ehDiaIso, ehMes, mesAnterior, type Periodo } from '@/data/calendario/dias'
import { hoje as diaDeHoje } from '@/data/calendario/fuso'
import type {
  Comparacao,
  Eixo,
  Escopo,
  FiltrosDoDemonstrativo as Filtros,
  ModoDoCaixa,
  Passo,
  Regime,
  TipoDeDemonstrativo,
} from '../motor/tipos'

/**
 * `lerFiltros` checks the address against the keys of this table and of those below, so a new key
 * becomes a value that can be read from the address.
 */
export const REGIMES: Record<Regime, string> = { competencia: 'competência', caixa: 'caixa' }
export const EIXOS: Record<Eixo, string> = {
  tempo: 'tempo',
  cliente: 'cliente',
  posto: 'posto',
  setor: 'setor',
  empresa: 'empresa',
}
export const PASSOS: Record<Passo, string> = {
  dia: 'dia',
  semana: 'semana',
  mes: 'mês',
  trimestre: 'trimestre',
  ano: 'ano',
  periodo: 'período',
}
export const COMPARACOES: Record<Comparacao, string> = {
  '': 'nada',
  anterior: 'o período anterior',
  'ano-anterior': 'o ano anterior',
}
export const ESCOPOS: Record<Escopo, string> = {
  todos: 'Tudo',
  estrutura: 'Estrutura (sem posto)',
  cliente: 'Cliente',
  posto: 'Posto',
  setor: 'Setor',
}
export const MODOS: Record<ModoDoCaixa, string> = {
  realizado: 'realizado',
  previsto: 'previsto',
  ambos: 'realizado e previsto',
}

export const NIVEL_MAXIMO = 3

/** Pela competência o mês é um só momento: não se reparte em dias nem em semanas. */
export const passoCabeNoRegime = (passo: string, regime: Regime): boolean =>
  regime === 'caixa' || (passo !== 'dia' && passo !== 'semana')

/**
 * Addresses omit values equal to these, so changing a default also changes what existing short
 * addresses mean.
 */
function filtrosPadrao(tipo: TipoDeDemonstrativo, hoje: Dia): Filtros {
  const mes = hoje.slice(0, 7)
  return {
    de: mesAnterior(mes, 2),
    ate: mes,
    regime: tipo === 'dre' ? 'competencia' : 'caixa',
    modo: 'realizado',
    eixo: 'tempo',
    passo: 'mes',
    comparar: '',
    escopo: 'todos',
    escopoId: '',
    conta: '',
    previstas: false,
    av: true,
    ah: false,
    orcado: false,
    nivel: 1,
    zeros: false,
    atraso: true,
  }
}

export const mesesDosFiltros = ({ de, ate }: Periodo): Periodo => ({ de: de.slice(0, 7), ate: ate.slice(0, 7) })

const chaveNoEndereco = (campo: string) => (campo === 'comparar' ? 'cmp' : campo)

export function lerFiltros(busca: URLSearchParams, tipo: TipoDeDemonstrativo, hoje = diaDeHoje()): Filtros {
  const padrao = filtrosPadrao(tipo, hoje)
  const ler = (campo: keyof Filtros) => busca.get(chaveNoEndereco(campo))
  // `Object.hasOwn` looks only at the table's own keys, so a text such as 'toString' in the
  // address falls back to the default instead of passing as a choice.
  function umDe<C extends keyof Filtros>(campo: C, aceitos: object): Filtros[C] {
    const valor = ler(campo)
    return valor !== null && Object.hasOwn(aceitos, valor) ? (valor as Filtros[C]) : padrao[campo]
  }
  // Settled before the dates and the step, which both depend on it. The DFC ignores any regime
  // written in the address.
  const regime = tipo === 'dfc' ? 'caixa' : umDe('regime', REGIMES)
  function data(campo: 'de' | 'ate') {
    const valor = ehMes(ler(campo)) || ehDiaIso(ler(campo)) ? ler(campo)! : padrao[campo]
    // Com dias, o mês cortado a meio contava inteiro no período e na comparação.
    return regime === 'competencia' ? valor.slice(0, 7) : valor
  }
  const passo = umDe('passo', PASSOS)
  // Flags that start off need '1' to turn on, and flags that start on need '0' to turn off, so an
  // absent one keeps its default. `nivel` is cut to a whole number from 0 to `NIVEL_MAXIMO`: '2.9'
  // gives 2, '9' gives 3, '-1' and 'abc' give 0, and an absent one gives 1.
  return {
    de: data('de'),
    ate: data('ate'),
    regime,
    eixo: umDe('eixo', EIXOS),
    passo: passoCabeNoRegime(passo, regime) ? passo : 'mes',
    comparar: umDe('comparar', COMPARACOES),
    escopo: umDe('escopo', ESCOPOS),
    escopoId: ler('escopoId') ?? '',
    conta: ler('conta') ?? '',
    modo: umDe('modo', MODOS),
    previstas: ler('previstas') === '1',
    av: ler('av') !== '0',
    ah: ler('ah') === '1',
    orcado: ler('orcado') === '1',
    nivel: Math.min(NIVEL_MAXIMO, Math.max(0, Math.trunc(Number(ler('nivel') ?? padrao.nivel)) || 0)),
    zeros: ler('zeros') === '1',
    atraso: ler('atraso') !== '0',
  }
}

/** Só o que foge do padrão; do período, as duas pontas: a que ficasse de fora seria outra noutro mês. */
export function filtrosParaUrl(
  filtros: Partial<Filtros>,
  tipo: TipoDeDemonstrativo,
  hoje = diaDeHoje(),
): Record<string, string> {
  const padrao = filtrosPadrao(tipo, hoje)
  // One changed end is enough to write both. If the default is 2025-04 to 2025-06 and the filters
  // say 2025-01 to 2025-06, `ate` is written too, although it equals the default.
  const outroPeriodo = (['de', 'ate'] as const).some(ponta => filtros[ponta] && filtros[ponta] !== padrao[ponta])
  // Booleans become '1' or '0', the form `lerFiltros` compares with.
  return Object.fromEntries(
    Object.entries(filtros)
      .filter(
        ([campo, valor]) =>
          valor !== padrao[campo as keyof Filtros] || (outroPeriodo && (campo === 'de' || campo === 'ate')),
      )
      .map(([campo, valor]) => [chaveNoEndereco(campo), String(typeof valor === 'boolean' ? Number(valor) : valor)]),
  )
}

/** O orçamento é mensal e por competência. */
export const temOrcado = ({ regime, eixo }: Filtros): boolean => regime === 'competencia' && eixo === 'tempo'
