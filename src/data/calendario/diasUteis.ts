import { type Dia, diaDaSemana, ehDiaIso, type Mes, somarDias, ultimoDiaDoMes } from './dias'
import { type Calendario, feriadosDoAno, pascoa } from './feriados'

export type CalendarioDeDiasUteis = Calendario & {
  /** Conta também os dias em que só os bancos fecham: segunda e terça de Carnaval e Corpus Christi. */
  bancario?: boolean
}

const BANCARIO: CalendarioDeDiasUteis = { bancario: true }
const SO_OS_BANCOS_FECHAM = [-48, -47, 60]

function diasFechadosNoAno(ano: number, { bancario, ...calendario }: CalendarioDeDiasUteis): Set<Dia> {
  const domingoDePascoa = pascoa(ano)
  return new Set([
    ...feriadosDoAno(ano, calendario).keys(),
    ...(bancario ? SO_OS_BANCOS_FECHAM.map(n => somarDias(domingoDePascoa, n)) : []),
  ])
}

function conferirDiasUteis(calendario: CalendarioDeDiasUteis): (dia: Dia) => boolean {
  const fechadosPorAno = new Map<number, Set<Dia>>()
  return dia => {
    const semana = diaDaSemana(dia)
    if (semana === 0 || semana === 6) return false
    const ano = Number(dia.slice(0, 4))
    const fechados = fechadosPorAno.get(ano) ?? diasFechadosNoAno(ano, calendario)
    fechadosPorAno.set(ano, fechados)
    return !fechados.has(dia)
  }
}

function andarAteDiaUtil(dia: Dia, passo: 1 | -1, calendario: CalendarioDeDiasUteis): Dia {
  if (!ehDiaIso(dia)) return ''
  const util = conferirDiasUteis(calendario)
  let atual = dia
  while (!util(atual)) atual = somarDias(atual, passo)
  return atual
}

/** Sem calendário, valem os dias úteis dos bancos; com ele, os feriados nacionais e os dele. */
export const ehDiaUtil = (dia: Dia, calendario: CalendarioDeDiasUteis = BANCARIO): boolean =>
  ehDiaIso(dia) && conferirDiasUteis(calendario)(dia)

/** O próprio dia quando é útil, senão o primeiro dia útil depois dele. */
export const proximoDiaUtil = (dia: Dia, calendario: CalendarioDeDiasUteis = BANCARIO): Dia =>
  andarAteDiaUtil(dia, 1, calendario)

/** O próprio dia quando é útil, senão o último dia útil antes dele. */
export const ultimoDiaUtilAte = (dia: Dia, calendario: CalendarioDeDiasUteis = BANCARIO): Dia =>
  andarAteDiaUtil(dia, -1, calendario)

/** Se depois deste dia útil só há outro no ano seguinte: nele os bancos não atendem, e nada se paga. */
export const fechaOAno = (util: Dia, calendario: CalendarioDeDiasUteis = BANCARIO): boolean =>
  proximoDiaUtil(somarDias(util, 1), calendario).slice(0, 4) !== util.slice(0, 4)

/** O último dia, até este, em que um banco paga a alguém. */
export function ultimoDiaDePagarAte(dia: Dia, calendario: CalendarioDeDiasUteis = BANCARIO): Dia {
  const util = ultimoDiaUtilAte(dia, calendario)
  return util && fechaOAno(util, calendario) ? ultimoDiaUtilAte(somarDias(util, -1), calendario) : util
}

/** O primeiro dia, a partir deste, em que um banco recebe de alguém. */
export function primeiroDiaDeReceberDesde(dia: Dia, calendario: CalendarioDeDiasUteis = BANCARIO): Dia {
  const util = proximoDiaUtil(dia, calendario)
  return util && fechaOAno(util, calendario) ? proximoDiaUtil(somarDias(util, 1), calendario) : util
}

/** Quantos dias úteis há depois do primeiro dia, até o segundo inclusive. */
export function diasUteisEntre(de: Dia, ate: Dia, calendario: CalendarioDeDiasUteis = BANCARIO): number {
  if (!ehDiaIso(de) || !ehDiaIso(ate)) return 0
  const util = conferirDiasUteis(calendario)
  let total = 0
  for (let dia = somarDias(de, 1); dia <= ate; dia = somarDias(dia, 1)) if (util(dia)) total++
  return total
}

/**
 * O vencimento de todo dia N naquele mês. Num mês mais curto conta o último dia dele; caindo em dia não útil, passa para
 * o primeiro dia útil seguinte, que pode já ser do outro mês.
 */
export function diaNoMes(mes: Mes, dia: number, calendario: CalendarioDeDiasUteis = {}): Dia {
  const ultimo = ultimoDiaDoMes(mes)
  const nominal = somarDias(`${mes}-01`, dia - 1)
  const existe = nominal <= ultimo
  return proximoDiaUtil(existe ? nominal : ultimo, calendario)
}
