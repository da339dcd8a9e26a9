import { ufValida } from '../endereco/ufs'
import { paraComparar } from '../texto/basico'
import { lembrando } from '../texto/lembrando'
import { type DiaDoFeriado, FERIADOS_ESTADUAIS_E_MUNICIPAIS, type FeriadoDefinido } from './catalogoDeFeriados'
import {
  type Dia,
  diaDaSemana,
  ehDiaIso,
  ehMes,
  type Mes,
  mesesEntre,
  montarDia,
  somarDias,
  ultimoDiaDoMes,
} from './dias'

export type Local = { uf: string; municipio: string }

/** Calendário de um posto ou do ambiente: o que ele tem além dos feriados nacionais. */
export type Calendario = {
  feriadosExtras?: readonly string[] | null
  feriadosLocais?: readonly FeriadoDefinido[] | null
  local?: Local | null
  /** De quem mudou de posto, ou num posto que mudou: o calendário que valia em cada dia. Os outros campos não contam. */
  noDia?: (dia: Dia) => Calendario
}

export type FeriadoColocado<F extends FeriadoDefinido = FeriadoDefinido> = { f: F; dia: Dia; transferidoDe?: Dia }

export type CalendarioDoMes = {
  feriados: Set<Dia>
  nomes: Map<Dia, string>
  domingos: number
  diasDeRepouso: number
}

/** CLT, art. 135 — a concessão das férias será participada por escrito ao empregado, com antecedência mínima de 30 dias. */
export const diasDeAvisoDeFerias = 30

const SEXTA = 5

/** Domingo de Páscoa pelo cômputo gregoriano de Meeus. */
export function pascoa(ano: number): Dia {
  const a = ano % 19
  const b = Math.floor(ano / 100)
  const c = ano % 100
  const d = Math.floor(b / 4)
  const e = b % 4
  const f = Math.floor((b + 8) / 25)
  const g = Math.floor((b - f + 1) / 3)
  const h = (19 * a + b - d - g + 15) % 30
  const i = Math.floor(c / 4)
  const k = c % 4
  const l = (32 + 2 * e + 2 * i - h - k) % 7
  const m = Math.floor((a + 11 * h + 22 * l) / 451)
  const resto = h + l - 7 * m + 114
  return montarDia(ano, Math.floor(resto / 31), (resto % 31) + 1)
}

const NACIONAIS_FIXOS: readonly [string, string][] = [
  ['01-01', 'Confraternização Universal'],
  ['04-21', 'Tiradentes'],
  ['05-01', 'Dia do Trabalho'],
  ['09-07', 'Independência'],
  ['10-12', 'Nossa Senhora Aparecida'],
  ['11-02', 'Finados'],
  ['11-15', 'Proclamação da República'],
  ['11-20', 'Consciência Negra'],
  ['12-25', 'Natal'],
]

export const feriadosNacionais = (ano: number): Map<Dia, string> =>
  new Map([
    ...NACIONAIS_FIXOS.map(([dia, nome]): [Dia, string] => [`${ano}-${dia}`, nome]),
    [somarDias(pascoa(ano), -2), 'Sexta-Feira Santa'],
  ])

/** Em que dia do ano cai o feriado; nulo quando ele não existe naquele ano. */
export function diaDoFeriadoNoAno(dia: DiaDoFeriado, ano: number): Dia | null {
  const daPascoa = /^pascoa([+-]\d+)?$/.exec(dia)
  if (daPascoa) return somarDias(pascoa(ano), Number(daPascoa[1] ?? 0))
  const escrito = /^\d{2}-\d{2}$/.test(dia) ? `${ano}-${dia}` : dia
  return ehDiaIso(escrito) && escrito.startsWith(`${ano}-`) ? escrito : null
}

// Os mesmos nomes voltam a cada posto e a cada feriado do catálogo: normalizá-los sempre custaria segundos na folha.
const nomeComparavel = lembrando(paraComparar)

/** Sem estado, o feriado vale em todo lugar; sem município, no estado inteiro. */
export function valeNoLugar(definicao: FeriadoDefinido, local: Local | null | undefined): boolean {
  const uf = ufValida(definicao.uf)
  if (uf && uf !== ufValida(local?.uf)) return false
  const municipio = nomeComparavel(definicao.municipio ?? '')
  return !municipio || municipio === nomeComparavel(local?.municipio ?? '')
}

/** Põe cada feriado no dia em que se folga naquele ano, com as transferências que a lei manda. */
export function feriadosDoLugarNoAno<F extends FeriadoDefinido>(
  definicoes: readonly F[],
  ano: number,
): FeriadoColocado<F>[] {
  const nacionais = feriadosNacionais(ano)
  const tomados = new Set<string>()
  const colocados: FeriadoColocado<F>[] = []
  const paraSexta: FeriadoColocado<F>[] = []
  const colocar = (f: F, dia: Dia, legal: Dia) => {
    colocados.push(dia === legal ? { f, dia } : { f, dia, transferidoDe: legal })
    if (!f.municipio) tomados.add(`${f.uf} ${dia}`)
  }

  for (const f of definicoes) {
    const dia = diaDoFeriadoNoAno(f.dia, ano)
    if (!dia || (f.desde && dia < f.desde)) continue
    const semana = diaDaSemana(dia)
    if (f.mover === 'domingo-seguinte' && semana >= 1 && semana <= SEXTA) {
      colocados.push({ f, dia: somarDias(dia, 7 - semana), transferidoDe: dia })
    } else if (f.mover === 'sexta-da-semana' && semana >= 2 && semana < SEXTA) {
      paraSexta.push({ f, dia })
    } else colocar(f, dia, dia)
  }

  // Em ordem de dia, porque a folga que um feriado toma empurra a do seguinte.
  for (const { f, dia: legal } of paraSexta.sort((a, b) => a.dia.localeCompare(b.dia))) {
    let dia = somarDias(legal, SEXTA - diaDaSemana(legal))
    while (dia > legal && (nacionais.has(dia) || tomados.has(`${f.uf} ${dia}`))) dia = somarDias(dia, -1)
    colocar(f, dia, legal)
  }
  return colocados
}

const doSistemaPorAno = new Map<number, FeriadoColocado[]>()

// O ano inteiro é montado uma vez: a folha pergunta pelo calendário de cada posto, de cada pessoa.
function feriadosDoSistemaNoAno(ano: number): FeriadoColocado[] {
  const prontos = doSistemaPorAno.get(ano) ?? feriadosDoLugarNoAno(FERIADOS_ESTADUAIS_E_MUNICIPAIS, ano)
  doSistemaPorAno.set(ano, prontos)
  return prontos
}

const diaEMes = (dia: Dia) => `${dia.slice(8)}/${dia.slice(5, 7)}`

function nomeDoFeriado({ f, transferidoDe }: FeriadoColocado): string {
  const alcance = f.municipio ? 'municipal' : 'estadual'
  return `${f.nome} (${alcance}${transferidoDe ? `, transferido de ${diaEMes(transferidoDe)}` : ''})`
}

/** Os do sistema num ano e num lugar, `[ano, local]`: cada recibo de férias e cada termo de saída procura neles um dia útil. */
const doSistemaNoLugar = lembrando((anoELocal): readonly (readonly [Dia, string])[] => {
  const [ano, local] = JSON.parse(anoELocal) as [number, Local | null]
  return feriadosDoSistemaNoAno(ano)
    .filter(({ f }) => valeNoLugar(f, local))
    .map(colocado => [colocado.dia, nomeDoFeriado(colocado)])
})

/** Os feriados estaduais, municipais e do próprio cliente que valem no lugar. */
export function nomesDosFeriadosDoLugar(
  ano: number,
  local: Local | null | undefined,
  feriadosLocais: readonly FeriadoDefinido[] | null | undefined,
): Map<Dia, string> {
  const nomes = new Map(doSistemaNoLugar(JSON.stringify([ano, local ?? null])))
  for (const definicao of feriadosLocais ?? []) {
    const dia = diaDoFeriadoNoAno(definicao.dia, ano)
    if (dia && !nomes.has(dia) && valeNoLugar(definicao, local)) {
      nomes.set(dia, definicao.nome?.trim() || 'Feriado local')
    }
  }
  return nomes
}

/** Os dias extras que valem no lugar: sai o que é feriado de outro lugar, digitado entre os extras. */
export function feriadosExtrasDoLugar(
  ano: number,
  feriadosExtras: readonly string[] | null | undefined,
  local: Local | null | undefined,
  feriadosLocais: readonly FeriadoDefinido[] | null | undefined,
): Dia[] {
  const extras = (feriadosExtras ?? []).map(dia => dia.trim()).filter(Boolean)
  if (!extras.length || !ufValida(local?.uf)) return extras
  const deOutroLugar = new Set<Dia | null>()
  for (const { f, dia } of feriadosDoSistemaNoAno(ano)) if (!valeNoLugar(f, local)) deOutroLugar.add(dia)
  for (const definicao of feriadosLocais ?? []) {
    if (ufValida(definicao.uf) && !valeNoLugar(definicao, local)) {
      deOutroLugar.add(diaDoFeriadoNoAno(definicao.dia, ano))
    }
  }
  return extras.filter(dia => !deOutroLugar.has(dia))
}

/** Todos os feriados do ano no calendário; num dia com dois nomes vale o nacional, depois o do lugar. */
export function feriadosDoAno(ano: number, calendario: Calendario = {}): Map<Dia, string> {
  const { feriadosExtras, feriadosLocais, local, noDia } = calendario
  if (noDia)
    return new Map(mesesEntre(`${ano}-01`, `${ano}-12`).flatMap(mes => [...calendarioDoMes(mes, calendario).nomes]))
  const extras = feriadosExtrasDoLugar(ano, feriadosExtras, local, feriadosLocais)
  return new Map([
    ...extras.filter(dia => dia.startsWith(`${ano}-`)).map((dia): [Dia, string] => [dia, 'Feriado']),
    ...nomesDosFeriadosDoLugar(ano, local, feriadosLocais),
    ...feriadosNacionais(ano),
  ])
}

function montarOMes(mes: Mes, calendario?: Calendario): CalendarioDoMes {
  const doMes: CalendarioDoMes = { feriados: new Set(), nomes: new Map(), domingos: 0, diasDeRepouso: 0 }
  if (!ehMes(mes)) return doMes
  const noDia = calendario?.noDia
  const doAno = noDia ? null : feriadosDoAno(Number(mes.slice(0, 4)), calendario)
  const ultimo = ultimoDiaDoMes(mes)
  for (let dia: Dia = `${mes}-01`; dia <= ultimo; dia = somarDias(dia, 1)) {
    const domingo = diaDaSemana(dia) === 0
    const nome = (doAno ?? calendarioDoMes(mes, noDia?.(dia)).nomes).get(dia)
    if (nome !== undefined) {
      doMes.feriados.add(dia)
      doMes.nomes.set(dia, nome)
    }
    if (domingo) doMes.domingos++
    if (domingo || nome !== undefined) doMes.diasDeRepouso++
  }
  return doMes
}

const mesesMontados = new WeakMap<Calendario, Map<Mes, CalendarioDoMes>>()

/** Montado uma vez para cada calendário: o ponto, os vales e a folha perguntam por ele a cada pessoa do posto. */
export function calendarioDoMes(mes: Mes, calendario?: Calendario): CalendarioDoMes {
  if (!calendario) return montarOMes(mes)
  const meses = mesesMontados.get(calendario) ?? new Map<Mes, CalendarioDoMes>()
  const doMes = meses.get(mes) ?? montarOMes(mes, calendario)
  mesesMontados.set(calendario, meses.set(mes, doMes))
  return doMes
}
