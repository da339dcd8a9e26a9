/*
 * Turns one row of the Base into functions that say whether a day is a working day and why not.
 * The row's value is checked as a whole and then closed over, so callers never touch the raw
 * tables. Two views are built from it, one counting the unconfirmed days as non-working and one
 * treating them as working, and the first links to the second so that a deadline can be worked out
 * both ways. Each view hands out state calendars on demand and remembers them.
 */
import { ehMapa } from '@nuvem/comum/valores'
import { type Dia, diaDaSemana, somarDias } from '../calendario/dias'
import { pascoa } from '../calendario/feriados'
import { type LinhaDeCalculo, linhaConfirmada, vigenteNoDia } from './linhas'

export const CHAVE_DO_CALENDARIO = 'agenda.calendario.dias_nao_uteis_bancarios'

const UF_POR_CODIGO_IBGE: Record<number, string> = {
  11: 'RO',
  12: 'AC',
  13: 'AM',
  14: 'RR',
  15: 'PA',
  16: 'AP',
  17: 'TO',
  21: 'MA',
  22: 'PI',
  23: 'CE',
  24: 'RN',
  25: 'PB',
  26: 'PE',
  27: 'AL',
  28: 'SE',
  29: 'BA',
  31: 'MG',
  32: 'ES',
  33: 'RJ',
  35: 'SP',
  41: 'PR',
  42: 'SC',
  43: 'RS',
  50: 'MS',
  51: 'MT',
  52: 'GO',
  53: 'DF',
}
/**
 * Only the abbreviations are used here, to reject tables filed under an unknown state.
 */
const UFS = new Set(Object.values(UF_POR_CODIGO_IBGE))

export type CalendarioDaBase = {
  /** Certamente não é dia útil: fim de semana, feriado fixo ou feriado móvel do estado. */
  naoUtilMinimo: (dia: Dia) => boolean
  /** Também os dias móveis sem expediente bancário, confirmados ou não. */
  naoUtilBancario: (dia: Dia) => boolean
  /**
   * Names the day as this view counts it: in the view without the unconfirmed days, those give
   * null.
   */
  nomeDoMovel: (dia: Dia) => string | null
  nomeDoAConfirmar: (dia: Dia) => string | null
  /** O mesmo calendário com os dias a confirmar contados como úteis; nulo quando não há nenhum. */
  semOsAConfirmar: CalendarioDaBase | null
  daUf: (uf: string) => CalendarioDaBase
  linha: LinhaDeCalculo
}

/**
 * The position is the weekday number compared with `diaDaSemana`, so the order can't change.
 */
const DIAS_DA_SEMANA = ['domingo', 'segunda', 'terca', 'quarta', 'quinta', 'sexta', 'sabado']

const NOMES_DOS_MOVEIS: Record<string, string> = {
  segunda_carnaval: 'segunda-feira de Carnaval',
  terca_carnaval: 'terça-feira de Carnaval',
  sexta_santa: 'Sexta-Feira Santa',
  corpus_christi: 'Corpus Christi',
}

type DiasDaPascoa = Record<string, number>

/**
 * Offsets are whole days on either side of Easter, such as -47 for Carnival Tuesday, up to 119. An
 * empty table passes.
 */
const ehTabelaDeMoveis = (valor: unknown): valor is DiasDaPascoa =>
  ehMapa(valor) && Object.values(valor).every(n => Number.isSafeInteger(n) && Math.abs(Number(n)) < 120)

const ehTabelaPorUf = (valor: unknown): valor is Record<string, DiasDaPascoa> =>
  ehMapa(valor) &&
  Object.entries(valor).every(([uf, tabela]) => UFS.has(uf) && ehTabelaDeMoveis(tabela) && Object.keys(tabela).length)

// 2024 é bissexto: aceita o dia 29 de fevereiro.
const ehDiaDoAno = (valor: unknown) =>
  typeof valor === 'string' && /^\d{2}-\d{2}$/.test(valor) && somarDias(`2024-${valor}`, 0) !== ''

const listaDe = (valor: unknown, serve: (item: unknown) => boolean): valor is string[] =>
  Array.isArray(valor) && valor.length > 0 && valor.every(serve)

/**
 * All or nothing: one unreadable part gives null, since a calendar missing some holidays would
 * yield wrong dates without any sign of it. The two tables with `??` may be absent; the others are
 * required.
 */
function lerValor(valor: unknown) {
  if (!ehMapa(valor)) return null
  const { fixos, fins_de_semana: fins } = valor
  const confirmados = valor.moveis_relativos_a_pascoa_em_dias
  const aConfirmar = valor.moveis_a_confirmar_relativos_a_pascoa_em_dias ?? {}
  const porUf = valor.moveis_por_uf_relativos_a_pascoa_em_dias ?? {}
  if (!listaDe(fixos, ehDiaDoAno) || !listaDe(fins, dia => DIAS_DA_SEMANA.includes(String(dia)))) return null
  if (!ehTabelaDeMoveis(confirmados) || !ehTabelaDeMoveis(aConfirmar) || !ehTabelaPorUf(porUf)) return null
  return { fixos, fins, confirmados, aConfirmar, porUf }
}

/** Diz o nome do dia móvel, contando os dias a partir da Páscoa uma vez por ano. */
function moveis(tabela: DiasDaPascoa = {}): (dia: Dia) => string | null {
  // Easter is computed once for each year asked about. In 2024 it is 31 March, so an offset of 60
  // is stored under 2024-05-30.
  const porAno = new Map<string, Map<Dia, string>>()
  const doAno = (ano: string) => {
    const domingo = pascoa(Number(ano))
    return new Map(
      Object.entries(tabela).map(([id, distancia]) => [
        somarDias(domingo, distancia),
        NOMES_DOS_MOVEIS[id] ?? id.replaceAll('_', ' '),
      ]),
    )
  }
  return dia => {
    const ano = dia.slice(0, 4)
    const dias = porAno.get(ano) ?? doAno(ano)
    porAno.set(ano, dias)
    return dias.get(dia) ?? null
  }
}

/** O calendário de dias úteis que a base tem para o dia, ou nulo quando não há um que se consiga ler. */
export function calendarioDaBase(linhas: readonly LinhaDeCalculo[], dia: Dia): CalendarioDaBase | null {
  const linha = linhas.find(
    l => ehMapa(l) && l.chave === CHAVE_DO_CALENDARIO && vigenteNoDia(l, dia) && linhaConfirmada(l),
  )
  // With no row found, `valor` is undefined and lerValor answers null, so both failures end in the
  // same return.
  const valor = lerValor(linha?.valor)
  if (!linha || !valor) return null

  const { porUf } = valor
  const fixos = new Set(valor.fixos)
  const fins = new Set(valor.fins.map(nome => DIAS_DA_SEMANA.indexOf(nome)))
  const confirmado = moveis(valor.confirmados)
  const aConfirmar = moveis(valor.aConfirmar)

  // Runs at most twice: the call with `true` may build the `false` view, which builds no other.
  const montar = (contaOsAConfirmar: boolean): CalendarioDaBase => {
    const prontos = new Map<string, CalendarioDaBase>()
    const doLugar = (uf: string, semOsAConfirmar: CalendarioDaBase | null): CalendarioDaBase => {
      // A place without a table, such as the national `''`, gets an empty one and so never has a
      // state holiday.
      const estadual = moveis(porUf[uf])
      // Fixed holidays are kept as month and day, so the year is cut off before the lookup.
      const naoUtilMinimo = (d: Dia) => fins.has(diaDaSemana(d)) || fixos.has(d.slice(5)) || estadual(d) !== null
      // The state's own holiday wins: in a state that lists Corpus Christi, the day is certain and
      // no longer awaits confirmation.
      const nomeDoAConfirmar = (d: Dia) => (estadual(d) === null ? aConfirmar(d) : null)
      const nomeDoMovel = (d: Dia) => confirmado(d) ?? (contaOsAConfirmar ? nomeDoAConfirmar(d) : null)
      return {
        naoUtilMinimo,
        naoUtilBancario: d => naoUtilMinimo(d) || nomeDoMovel(d) !== null,
        nomeDoMovel,
        nomeDoAConfirmar,
        semOsAConfirmar,
        daUf,
        linha,
      }
    }
    const semEles = contaOsAConfirmar && Object.keys(valor.aConfirmar).length ? montar(false) : null
    const nacional = doLugar('', semEles)
    function daUf(texto: string): CalendarioDaBase {
      const uf = texto.trim().toUpperCase()
      // `hasOwn` keeps inherited names such as `CONSTRUCTOR` or unknown states from being read as
      // tables. Both they and states without a table share the national object.
      if (!Object.hasOwn(porUf, uf)) return nacional
      // The alternative must be for the same state; linking to the national one would lose the
      // state's holidays when a deadline is worked out the second way.
      const calendario = prontos.get(uf) ?? doLugar(uf, semEles?.daUf(uf) ?? null)
      prontos.set(uf, calendario)
      return calendario
    }
    return nacional
  }
  return montar(true)
}
