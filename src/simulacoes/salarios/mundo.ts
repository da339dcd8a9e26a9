import { type Dia, diaDaSemana, diasEntre, somarDias } from '@/data/calendario/dias'
import type { Sorteio } from '@/data/demonstracao/sorteio'

/*
 * As vidas de quem trabalha numa empresa comum: o que aconteceu a cada um, dia a dia, e quando o escritório o soube. Não sabe de
 * salários devidos, nem do sistema: serve a qualquer verdade que se queira tirar delas.
 */

/** O que passa a valer num dia, e o dia em que o escritório o sabe: às vezes, meses depois. */
export interface Fato<T> {
  desde: Dia
  sabe: Dia
  valor: T
}

export interface Posto {
  id: string
  tipoJornada: '5x2' | '12x36'
  horaEntrada: string
  horaSaida: string
}

export interface Turno {
  dia: Dia
  postoId: string
  entrada: number
  /** Só quem tem horário comercial o bate. */
  almoco?: [saida: number, retorno: number]
  saida: number
  esqueceuASaida?: true
}

export interface Ausencia {
  de: Dia
  ate: Dia
  /** O papel que trouxe; sem ele, faltou. */
  atestado?: { sabe: Dia }
}

export interface Vida {
  id: string
  admissao: Dia
  /** O começo das 36 horas de quem faz plantões. */
  diaBase: Dia
  salario: Fato<number>[]
  posto: Fato<Posto>[]
  periculosidade: Fato<boolean>[]
  ausencias: Ausencia[]
  turnos: Turno[]
}

export const POSTOS: readonly Posto[] = [
  { id: 'escritorio', tipoJornada: '5x2', horaEntrada: '08:00', horaSaida: '17:00' },
  { id: 'limpeza', tipoJornada: '5x2', horaEntrada: '07:00', horaSaida: '16:00' },
  { id: 'portaria-dia', tipoJornada: '12x36', horaEntrada: '07:00', horaSaida: '19:00' },
  { id: 'portaria-noite', tipoJornada: '12x36', horaEntrada: '19:00', horaSaida: '07:00' },
]

export const FERIADOS: readonly Dia[] = [
  ...['01-01', '04-03', '04-21', '05-01', '09-07', '10-12', '11-02', '11-15', '11-20', '12-25'].map(
    dia => `2026-${dia}`,
  ),
  '2027-01-01',
]

const MINUTO = 60_000
const instante = (dia: Dia, hora: string) => Date.parse(`${dia}T${hora}:00-03:00`)

export const naData = <T>(fatos: readonly Fato<T>[], dia: Dia, sabidoAte: Dia = '9999'): T =>
  fatos.findLast(({ desde, sabe }) => desde <= dia && sabe <= sabidoAte)!.valor

export function trabalhaNoDia(vida: Pick<Vida, 'admissao' | 'posto' | 'diaBase'>, dia: Dia): boolean {
  if (dia < vida.admissao) return false
  return naData(vida.posto, dia).tipoJornada === '12x36'
    ? Math.abs(diasEntre(vida.diaBase, dia)!) % 2 === 0
    : diaDaSemana(dia) % 6 > 0 && !FERIADOS.includes(dia)
}

function turnoDoDia(sorte: Sorteio, { id: postoId, tipoJornada, horaEntrada, horaSaida }: Posto, dia: Dia): Turno {
  const perto = (minutos: number) => sorte.inteiro(-minutos, minutos) * MINUTO
  const entrada = instante(dia, horaEntrada)
  const saida = instante(horaSaida > horaEntrada ? dia : somarDias(dia, 1), horaSaida)
  const comum = { dia, postoId, entrada: entrada + perto(4) }
  const almoco = (): Pick<Turno, 'almoco'> => {
    const meio = entrada + 240 * MINUTO + perto(5)
    return tipoJornada === '5x2' ? { almoco: [meio, meio + 60 * MINUTO + perto(3)] } : {}
  }
  if (sorte.chance(0.01)) return { ...comum, ...almoco(), saida, esqueceuASaida: true }
  const aMais = sorte.chance(0.05) ? sorte.inteiro(30, 110) * MINUTO : 0
  return { ...comum, ...almoco(), saida: saida + perto(4) + aMais }
}

interface Pedido {
  de: Dia
  ate: Dia
  quantas: number
}

/** Quando o escritório ouve falar do que aconteceu: quase sempre logo, e às vezes com a folha já paga. */
const quandoSabe = (sorte: Sorteio, dia: Dia): Dia =>
  somarDias(dia, sorte.chance(0.7) ? sorte.inteiro(0, 2) : sorte.inteiro(10, 60))

function umaVida(sorte: Sorteio, i: number, { de, ate }: Pedido): Vida {
  const antes = somarDias(de, -sorte.inteiro(200, 900))
  const salario = sorte.inteiro(17, 60) * 100_00
  const vida: Vida = {
    id: `pessoa-${String(i + 1).padStart(2, '0')}`,
    admissao: antes,
    diaBase: somarDias(de, sorte.inteiro(0, 1)),
    salario: [{ desde: antes, sabe: antes, valor: salario }],
    posto: [{ desde: antes, sabe: antes, valor: POSTOS[i % POSTOS.length]! }],
    periculosidade: [{ desde: antes, sabe: antes, valor: sorte.chance(0.2) }],
    ausencias: [],
    turnos: [],
  }
  const dias = diasEntre(de, ate)!
  if (sorte.chance(dias / 400)) {
    const desde = somarDias(de, sorte.inteiro(1, dias))
    const valor = Math.round(salario * (1 + sorte.inteiro(4, 20) / 100))
    vida.salario.push({ desde, sabe: quandoSabe(sorte, desde), valor })
  }
  if (!vida.periculosidade[0]!.valor && sorte.chance(dias / 800)) {
    const desde = somarDias(de, sorte.inteiro(1, dias))
    vida.periculosidade.push({ desde, sabe: desde, valor: true })
  }
  for (let dia = de; dia <= ate; dia = somarDias(dia, 1)) {
    if (!trabalhaNoDia(vida, dia) || vida.ausencias.some(fora => fora.de <= dia && dia <= fora.ate)) continue
    const deMil = sorte.inteiro(1, 1000)
    if (deMil <= 6) vida.ausencias.push({ de: dia, ate: dia })
    else if (deMil <= 12) {
      const ultimo = somarDias(dia, sorte.inteiro(0, 4))
      vida.ausencias.push({ de: dia, ate: ultimo, atestado: { sabe: quandoSabe(sorte, somarDias(ultimo, 1)) } })
    } else vida.turnos.push(turnoDoDia(sorte, naData(vida.posto, dia), dia))
  }
  return vida
}

export const criarVidas = (sorte: Sorteio, pedido: Pedido): Vida[] =>
  Array.from({ length: pedido.quantas }, (_, i) => umaVida(sorte, i, pedido))
