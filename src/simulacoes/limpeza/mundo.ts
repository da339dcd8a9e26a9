import { type Dia, diaDaSemana, diasDoMes, diasEntre, type Mes, somarDias, somarMeses } from '@/data/calendario/dias'
import type { Sorteio } from '@/data/demonstracao/sorteio'
import { type Descanso, type Fato, fimDe, naData, noContrato, type Saida } from '../salarios/mundo'

/*
 * Uma empresa de limpeza em três estados, com matriz e filial, e dois sindicatos que não combinam em nada: piso, data-base, hora extra,
 * refeição. Só o que aconteceu, e o dia em que o escritório o soube.
 */

export type Uf = 'SP' | 'MG' | 'RS'
export type Empresa = 'e1' | 'e2'
export const EMPRESAS: readonly Empresa[] = ['e1', 'e2']

interface Acordo {
  nome: string
  /** O que paga a mais por uma hora, por cento. */
  extra: number
  /** Cada valor, antes e depois da data-base. */
  refeicao: readonly [number, number]
  piso: readonly [number, number]
  /** A parte da pessoa na refeição, por cento. */
  partePct: number
  contribuicao: number
  /** A data-base, e o dia em que a versão nova se assina. */
  desde: Dia
  sabe: Dia
}

const DO_SUL: Omit<Acordo, 'nome'> = {
  ...{ extra: 80, refeicao: [19_50, 21_00], piso: [1690_00, 1774_50], partePct: 10, contribuicao: 18_00 },
  ...{ desde: '2026-05-01', sabe: '2026-06-10' },
}
export const ACORDOS: Record<Uf, Acordo> = {
  SP: {
    ...{ nome: 'Siemaco SP', extra: 60, refeicao: [25_00, 27_00], piso: [1750_00, 1837_50], partePct: 20 },
    ...{ contribuicao: 25_00, desde: '2026-01-01', sabe: '2026-01-20' },
  },
  MG: { nome: 'Sindasseio MG', ...DO_SUL },
  RS: { nome: 'Sindasseio RS', ...DO_SUL },
}
export const UFS = Object.keys(ACORDOS) as Uf[]
export const AUMENTO = 5

export interface Posto {
  id: string
  empresa: Empresa
  uf: Uf
  municipio: string
  insalubridade: 0 | 20 | 40
  /** Uma passagem de ônibus na cidade. */
  passagem: number
  /** O que o cliente paga por mês. */
  mensal: number
}

const posto = (
  id: string,
  [empresa, uf, municipio]: [Empresa, Uf, string],
  insalubridade: Posto['insalubridade'],
  [passagem, mensal]: [number, number],
): Posto => ({ id, empresa, uf, municipio, insalubridade, passagem, mensal })

export const POSTOS: readonly Posto[] = [
  posto('hospital-sp', ['e1', 'SP', 'São Paulo'], 40, [5_30, 98_000_00]),
  posto('escritorio-sp', ['e1', 'SP', 'São Paulo'], 0, [5_30, 41_000_00]),
  posto('fabrica-campinas', ['e1', 'SP', 'Campinas'], 0, [5_70, 52_500_00]),
  posto('clinica-santos', ['e1', 'SP', 'Santos'], 20, [5_25, 33_700_00]),
  posto('hospital-bh', ['e1', 'MG', 'Belo Horizonte'], 40, [5_75, 77_000_00]),
  posto('banco-bh', ['e1', 'MG', 'Belo Horizonte'], 0, [5_75, 28_900_00]),
  posto('shopping-contagem', ['e2', 'MG', 'Contagem'], 0, [6_10, 64_300_00]),
  posto('clinica-poa', ['e2', 'RS', 'Porto Alegre'], 20, [5_00, 39_800_00]),
  posto('escola-poa', ['e2', 'RS', 'Porto Alegre'], 0, [5_00, 47_250_00]),
  posto('hospital-caxias', ['e2', 'RS', 'Caxias do Sul'], 40, [5_50, 58_600_00]),
]
export const postoDe = (id: string) => POSTOS.find(um => um.id === id)!

const NACIONAIS = ['01-01', '04-03', '04-21', '05-01', '09-07', '10-12', '11-02', '11-15', '11-20', '12-25']
/** Os do estado e da cidade; a 4 de junho é Corpus Christi. */
const DO_LUGAR: Record<string, readonly string[]> = {
  'São Paulo': ['01-25', '06-04', '07-09'],
  Campinas: ['07-09', '12-08'],
  Santos: ['01-26', '07-09'],
  'Belo Horizonte': ['06-04', '08-15', '12-08'],
  Contagem: ['08-31'],
  'Porto Alegre': ['02-02', '06-04', '09-20'],
  'Caxias do Sul': ['05-26', '09-20'],
}
const FERIADOS = new Map(Object.entries(DO_LUGAR).map(([cidade, dias]) => [cidade, new Set([...NACIONAIS, ...dias])]))
/** Os que o sistema não conhece, e a empresa põe na agenda dela. */
export const NA_AGENDA = [
  { dia: '12-08', uf: 'SP', municipio: 'Campinas' },
  { dia: '01-26', uf: 'SP', municipio: 'Santos' },
  { dia: '08-31', uf: 'MG', municipio: 'Contagem' },
  { dia: '05-26', uf: 'RS', municipio: 'Caxias do Sul' },
]

export type Jornada = '44' | '36' | '30' | '12x36'
export const JORNADAS = {
  '44': { tipoJornada: '5x2', horaEntrada: '08:00', horaSaida: '17:48', intervaloMin: 60, minutos: 528 },
  '36': { tipoJornada: '6x1', horaEntrada: '07:00', horaSaida: '13:15', intervaloMin: 15, minutos: 360 },
  '30': { tipoJornada: '5x2', horaEntrada: '07:00', horaSaida: '13:15', intervaloMin: 15, minutos: 360 },
  '12x36': { tipoJornada: '12x36', horaEntrada: '07:00', horaSaida: '19:00', intervaloMin: 60, minutos: 660 },
} as const

export interface Pessoa {
  id: string
  admissao: Dia
  jornada: Jornada
  diaBase: Dia
  /** O que o escritório escreveu na ficha, e quando. */
  salario: Fato<number>[]
  postos: Fato<string>[]
  faltas: Dia[]
  /** Os dias em que ficou uma hora a mais. */
  extras: ReadonlySet<Dia>
  /** Os feriados em que o hospital a chamou, sem outra folga no lugar. */
  feriados: readonly Dia[]
  /** Chegou a este sistema com as férias de um ano por tirar. */
  feriasDesde: Dia
  ferias: Descanso[]
  saida?: Saida
  usaVT: boolean
}

export const postoEm = ({ postos }: Pessoa, dia: Dia, sabidoAte?: Dia) => postoDe(naData(postos, dia, sabidoAte))

export const ehFeriado = (pessoa: Pessoa, dia: Dia) => FERIADOS.get(postoEm(pessoa, dia).municipio)!.has(dia.slice(5))

export const deFerias = ({ ferias }: Pessoa, dia: Dia) => ferias.some(umas => umas.inicio <= dia && dia <= fimDe(umas))

/** Quem muda de empresa no meio do mês é pago inteiro pela nova. */
export function empresaNoMes(pessoa: Pessoa, mes: Mes): Empresa {
  const ultimo = diasDoMes(mes).at(-1)!
  return postoEm(pessoa, [pessoa.saida?.dia ?? ultimo, ultimo].sort()[0]!).empresa
}

/** Se a escala a espera nesse dia. */
function escalada(pessoa: Pessoa, dia: Dia): boolean {
  if (!noContrato(pessoa, dia) || deFerias(pessoa, dia)) return false
  if (pessoa.jornada === '12x36') return Math.abs(diasEntre(pessoa.diaBase, dia)!) % 2 === 0
  const folgas = pessoa.jornada === '36' ? [0] : [0, 6]
  return !folgas.includes(diaDaSemana(dia)) && !ehFeriado(pessoa, dia)
}
export const trabalhou = (pessoa: Pessoa, dia: Dia) => escalada(pessoa, dia) && !pessoa.faltas.includes(dia)

const noDia = ([antes, depois]: readonly [number, number], { desde, sabe }: Acordo, dia: Dia, sabidoAte: Dia) =>
  desde <= dia && sabe <= sabidoAte ? depois : antes

/** O que vale a refeição de um dia, pelo que se sabia noutro. */
export function refeicaoEm(pessoa: Pessoa, dia: Dia, sabidoAte: Dia): number {
  const acordo = ACORDOS[postoEm(pessoa, dia, sabidoAte).uf]
  return noDia(acordo.refeicao, acordo, dia, sabidoAte)
}

const pisoDaJornada = (piso: number, jornada: Jornada) => Math.round(jornada === '30' ? (piso * 30) / 44 : piso)

/** O piso do posto em que está, no dia. */
export function pisoEm(pessoa: Pessoa, dia: Dia, sabidoAte: Dia): number {
  const acordo = ACORDOS[postoEm(pessoa, dia, sabidoAte).uf]
  return pisoDaJornada(noDia(acordo.piso, acordo, dia, sabidoAte), pessoa.jornada)
}

export function criarGente(sorte: Sorteio, quantas: number, dias: readonly Dia[]): Pessoa[] {
  const [comeca, fim] = [dias[0]!, dias.at(-1)!]
  const porAno = dias.length / 365
  return Array.from({ length: quantas }, (_, i): Pessoa => {
    const primeiro = sorte.um(POSTOS)
    const novata = sorte.chance(0.2 * porAno)
    const admissao = novata ? sorte.um(dias.slice(20, -20)) : somarDias(comeca, -sorte.inteiro(200, 900))
    const jornada = sorte.um<Jornada>(['44', '44', '44', '44', '36', '30', '12x36', '12x36'])
    const acordo = ACORDOS[primeiro.uf]
    // O piso do lugar no dia em que entrou, ou um pouco mais.
    const piso = pisoDaJornada(noDia(acordo.piso, acordo, admissao, admissao), jornada)
    const noComeco = <T>(valor: T): Fato<T>[] => [{ desde: '', sabe: '', valor }]
    const pessoa: Pessoa = {
      ...{ id: `p${String(i + 1).padStart(3, '0')}`, admissao, jornada },
      diaBase: somarDias('2025-12-01', sorte.inteiro(0, 1)),
      salario: noComeco(sorte.chance(0.25) ? Math.round(piso * 1.08) : piso),
      postos: noComeco(primeiro.id),
      ...{ faltas: [], extras: new Set(), feriados: [], ferias: [] },
      feriasDesde:
        admissao >= '2025-01-02' ? admissao : `${admissao.slice(5) > '01-02' ? 2024 : 2025}${admissao.slice(4)}`,
      usaVT: !sorte.chance(0.15),
    }
    mudarDePosto(sorte, pessoa, dias)
    if (!novata && sorte.chance(0.75 * porAno)) {
      const [de, limite] = [somarMeses(pessoa.feriasDesde, 12), somarMeses(pessoa.feriasDesde, 23)]
      const livre = (dia: Dia) => [0, 1, 2, 3].every(mais => !ehFeriado(pessoa, somarDias(dia, mais)))
      const podem = dias.filter(
        (dia, n) =>
          n > 39 && dia > de && dia < limite && diaDaSemana(dia) === 1 && livre(dia) && somarDias(dia, 30) <= fim,
      )
      const vendidos = sorte.chance(0.3) ? 10 : 0
      if (podem.length) pessoa.ferias = [{ inicio: sorte.um(podem), dias: 30 - vendidos, vendidos, adianta13: false }]
    }
    if (sorte.chance(0.18 * porAno)) {
      const dia = sorte.um(dias.slice(40))
      const longe = pessoa.ferias.every(umas => fimDe(umas) < somarDias(dia, -20))
      if (longe && dia > somarDias(admissao, 100) && dia < somarDias(fim, -12)) {
        pessoa.saida = { dia, motivo: sorte.um(['pedido-demissao', 'sem-justa-causa']) }
        pessoa.postos = pessoa.postos.filter(({ desde }) => desde < somarDias(dia, -5))
      }
    }
    viverOsDias(sorte, pessoa, dias)
    return pessoa
  })
}

/** Até duas vezes, no meio de um mês; às vezes diz-se ao escritório dias depois. */
function mudarDePosto(sorte: Sorteio, { admissao, postos }: Pessoa, dias: readonly Dia[]) {
  for (let vez = 0; vez < 2; vez++) {
    if (!sorte.chance((0.45 * dias.length) / 365 + 0.1)) continue
    // Do dia 1º, que não teve relógio, não se sabe em que posto foi.
    const desde = sorte.um(dias.slice(30))
    const antes = postos.at(-1)!
    // Uma em cada quatro passa da matriz à filial, ou volta: isso sabe-se antes.
    const muda = sorte.chance(0.25)
    const deOnde = postoDe(antes.valor)
    const novo = sorte.um(POSTOS.filter(um => (um.empresa === deOnde.empresa) !== muda && um !== deOnde))
    const sabe = [somarDias(desde, muda ? sorte.um([-3, -2, 0]) : sorte.um([-3, -1, 0, 1, 3])), dias[2]!].sort()[1]!
    const assentou = desde > somarDias(antes.desde || dias[0]!, 20) && desde > somarDias(admissao, 5)
    if (assentou && sabe <= dias.at(-1)!) postos.push({ desde, sabe, valor: novo.id })
  }
}

/** As faltas, as horas a mais de quem as faz, e os feriados em que o hospital chama. */
function viverOsDias(sorte: Sorteio, pessoa: Pessoa, dias: readonly Dia[]) {
  const dela = dias.filter(dia => escalada(pessoa, dia))
  pessoa.faltas = dela.filter(() => sorte.chance(0.006))
  const fazHoras = sorte.chance(0.5)
  const podeSerChamada = (dia: Dia) =>
    ehFeriado(pessoa, dia) &&
    diaDaSemana(dia) % 6 !== 0 &&
    noContrato(pessoa, dia) &&
    !deFerias(pessoa, dia) &&
    postoEm(pessoa, dia).insalubridade === 40
  if (pessoa.jornada !== '12x36') pessoa.feriados = dias.filter(dia => podeSerChamada(dia) && sorte.chance(0.3))
  pessoa.extras = new Set(dela.filter(dia => fazHoras && !pessoa.faltas.includes(dia) && sorte.chance(0.18)))
}
