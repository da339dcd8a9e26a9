import { type Dia, diaDaSemana, diasDoMes, type Mes, proximaCompetencia, somarDias } from '@/data/calendario/dias'
import { FERIADOS, naData, type Turno, trabalhaNoDia, type Vida } from './mundo'

/* O que se deve a cada pessoa, pela lei e pelo que aconteceu, contado dia a dia. */

const soma = <T>(lista: readonly T[], de: (um: T) => number) => lista.reduce((total, um) => total + de(um), 0)

// Portaria Interministerial MPS/MF nº 13, de 2026.
const INSS = [
  [0, 1621_00, 0.075],
  [1621_00, 2902_84, 0.09],
  [2902_84, 4354_27, 0.12],
  [4354_27, 8475_55, 0.14],
] as const

export const inssDe = (base: number) =>
  Math.round(soma(INSS, ([de, ate, taxa]) => Math.max(0, Math.min(base, ate) - de) * taxa))

// Lei 15.191, de 2025, e a redução da Lei 15.270.
const IRRF = [
  [Infinity, 0.275, 908_73],
  [4664_68, 0.225, 675_49],
  [3751_05, 0.15, 394_16],
  [2826_65, 0.075, 182_16],
  [2428_80, 0, 0],
] as const
const SIMPLIFICADO = 607_20

export function irrfDe(bruto: number, inss: number): number {
  const base = bruto - Math.max(inss, Math.min(SIMPLIFICADO, bruto))
  const [, taxa, deduz] = IRRF.findLast(([ate]) => base <= ate)!
  const pelaTabela = base * taxa - deduz
  const reducao = bruto <= 5000_00 ? 312_89 : bruto <= 7350_00 ? 978_62 - 0.133145 * bruto : 0
  return Math.max(0, Math.round(pelaTabela - reducao))
}

export const FGTS = 0.08

const MINUTO = 60_000
const minutos = (de: number, ate: number) => Math.floor(ate / MINUTO) - Math.floor(de / MINUTO)

/** Com a jornada de 42 horas semanais, a hora passa a valer mais. */
const divisorEm = (dia: Dia) => (dia >= '2026-12-16' ? 210 : 220)

/** Sem o intervalo, que nos plantões ninguém bate. */
const trabalhados = ({ entrada, saida, almoco }: Turno) => minutos(entrada, saida) - (almoco ? minutos(...almoco) : 60)

const noites = ({ dia, entrada, saida }: Turno) => {
  const meiaNoite = (quando: Dia) => Date.parse(`${quando}T00:00:00-03:00`)
  const faixa = (de: number, ate: number) => Math.max(0, minutos(Math.max(de, entrada), Math.min(ate, saida)))
  const [hoje, amanha] = [meiaNoite(dia), meiaNoite(somarDias(dia, 1))]
  return faixa(hoje, hoje + 300 * MINUTO) + faixa(hoje + 1320 * MINUTO, amanha + 300 * MINUTO)
}

const TRINTA = Array.from({ length: 30 }, (_, i) => i + 1)

/** O que a pessoa ganhou num mês, pelo que o escritório sabia num dia. */
export function ganhosDoMes(vida: Vida, mes: Mes, sabidoAte: Dia) {
  const dias = diasDoMes(mes)
  // Todo mês tem trinta avos: o último é o do último dia, e em fevereiro há mais do que um.
  const avos = TRINTA.map(avo => (avo < 30 && dias[avo - 1]) || dias.at(-1)!).filter(dia => dia >= vida.admissao)
  const salarioEm = (dia: Dia) => naData(vida.salario, dia, sabidoAte)
  const riscoEm = (dia: Dia) => (naData(vida.periculosidade, dia, sabidoAte) ? salarioEm(dia) * 0.3 : 0)
  const salario = soma(avos, salarioEm) / 30
  const risco = soma(avos, riscoEm) / 30
  /** A de um mês inteiro: é por ela que se paga cada hora, e se desconta cada dia. */
  const remuneracao = avos.length ? ((salario + risco) * 30) / avos.length : 0

  const doze36 = naData(vida.posto, dias[14]!).tipoJornada === '12x36'
  const turnos = vida.turnos.filter(({ dia }) => dia.startsWith(mes))
  const horas = turnos.map(turno => {
    const excesso = trabalhados(turno) - (doze36 ? 660 : 480)
    const dobro = !doze36 && (diaDaSemana(turno.dia) === 0 || FERIADOS.includes(turno.dia))
    const porMinuto = remuneracao / divisorEm(turno.dia) / 60
    return {
      extra: excesso > 10 ? excesso * porMinuto * (dobro ? 2 : 1.5) : 0,
      noturno: ((noites(turno) * 8) / 7) * porMinuto * 0.2,
    }
  })
  const extra = soma(horas, hora => hora.extra)
  const noturno = soma(horas, hora => hora.noturno)
  const repouso = dias.filter(dia => diaDaSemana(dia) === 0 || FERIADOS.includes(dia)).length
  const doMes = doze36 || mes < '2026-11' ? 30 : dias.length
  const dsr = (extra / (doMes - repouso)) * repouso

  const justificada = (dia: Dia) =>
    vida.ausencias.some(({ de, ate, atestado }) => de <= dia && dia <= ate && atestado && atestado.sabe <= sabidoAte)
  const faltou = dias.filter(
    dia => trabalhaNoDia(vida, dia) && !turnos.some(turno => turno.dia === dia) && !justificada(dia),
  )
  const faltas = (faltou.length * remuneracao) / 30
  return { salario, risco, extra, noturno, dsr, faltas, total: salario + risco + extra + noturno + dsr - faltas }
}

/** A folha de um mês paga-o como então se sabia, mais o que só depois se soube dos que já estavam pagos. */
export function folhaDevida(vida: Vida, mes: Mes, fechadas: ReadonlyMap<Mes, Dia>) {
  const dia = fechadas.get(mes)!
  const pagos = [...fechadas.keys()].filter(pago => pago < mes)
  const doMes = ganhosDoMes(vida, mes, dia)
  const atrasados = soma(pagos, pago => {
    const visto = fechadas.get(pagos.at(-1)!)!
    return ganhosDoMes(vida, pago, dia).total - ganhosDoMes(vida, pago, visto).total
  })
  const base = Math.round(doMes.total + atrasados)
  const inss = inssDe(base)
  const irrf = irrfDe(base, inss)
  return { doMes, atrasados, base, inss, irrf, fgts: Math.round(base * FGTS), liquido: base - inss - irrf }
}

export const diaDeFechar = (mes: Mes): Dia => `${proximaCompetencia(mes)}-02`
