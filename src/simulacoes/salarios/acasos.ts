import { type Dia, diaDaSemana, diasEntre, type Periodo, proximaCompetencia, somarDias } from '@/data/calendario/dias'
import type { Sorteio } from '@/data/demonstracao/sorteio'
import {
  ausenteEm,
  comEscala,
  type Descanso,
  deFerias,
  FERIADOS,
  noContrato,
  noutroDia,
  type Troca,
  type Turno,
  type Vida,
} from './mundo'

/* O que acontece a poucos: trocam um dia pelo outro, desmarcam as férias, ou só se sabe deles depois de terem saído. */

export interface SoODia extends Troca {
  id: string
  sabe: Dia
}

/** Dois de um posto: o primeiro faz o plantão do segundo, e o segundo o dele, na véspera ou no dia seguinte. */
export interface Permuta {
  quem: [string, string]
  dias: [Dia, Dia]
  sabe: Dia
}

/** Umas férias que se marcaram para mais cedo, e afinal não se tiraram. */
export interface Desmarcadas {
  id: string
  ferias: Descanso
  desmarca: Dia
}

const livre = (vida: Vida, dia: Dia) => noContrato(vida, dia) && !deFerias(vida, dia) && !ausenteEm(vida, dia)

function trocar(vida: Vida, troca: Troca, feito: Turno): void {
  vida.trocas = [...(vida.trocas ?? []), troca]
  const outros = vida.turnos.filter(({ dia }) => dia !== troca.folga)
  vida.turnos = [...outros, feito].sort((a, b) => a.entrada - b.entrada)
}

const noMesmoPosto = ({ posto: [primeiro, ...outros] }: Vida) => (outros.length ? null : primeiro!.valor)

/** Quem folga ao fim de semana vem num sábado, e fica em casa num dos dias a seguir. */
function trocarSabados(sorte: Sorteio, vida: Vida, { de, ate }: Periodo): SoODia[] {
  const trocas: SoODia[] = []
  for (let sabado = somarDias(de, 7); sabado <= ate; sabado = somarDias(sabado, 1)) {
    const folga = diaDaSemana(sabado) === 6 && noMesmoPosto(vida)?.tipoJornada === '5x2'
    const turno = vida.turnos.find(({ dia }) => dia > sabado && diasEntre(sabado, dia)! < 5)
    if (!folga || !turno || !livre(vida, sabado) || FERIADOS.includes(sabado) || !sorte.chance(0.03)) continue
    const troca = { trabalha: sabado, folga: turno.dia }
    trocar(vida, troca, noutroDia(turno, sabado))
    // Com a folha já paga, o sábado seria uma folga trabalhada.
    const antesDaFolha = `${proximaCompetencia(sabado.slice(0, 7))}-01`
    const sabe = [somarDias(sabado, sorte.um([-2, -1, 3, 8])), antesDaFolha].sort()[0]!
    trocas.push({ id: vida.id, ...troca, sabe: comEscala(vida, sabe) })
  }
  return trocas
}

/** Um plantão de cada um, em dias seguidos. */
function trocarPlantoes(sorte: Sorteio, vidas: readonly Vida[], { de, ate }: Periodo): Permuta[] {
  const permutas: Permuta[] = []
  for (let dia = somarDias(de, 7); dia < ate; dia = somarDias(dia, 1)) {
    if (!sorte.chance(0.08)) continue
    const outro = somarDias(dia, 1)
    const perto = [-2, -1, 0, 1, 2, 3].map(dias => somarDias(dia, dias))
    const podem = vidas.filter(
      vida =>
        noMesmoPosto(vida)?.tipoJornada === '12x36' &&
        perto.every(um => um > vida.registrada && livre(vida, um)) &&
        !vida.turnos.some(turno => perto.includes(turno.dia) && (turno.cobre || turno.esqueceuASaida)) &&
        !vida.trocas?.some(({ trabalha, folga }) => perto.includes(trabalha) || perto.includes(folga)),
    )
    const faz = (vida: Vida, quando: Dia) => vida.turnos.find(turno => turno.dia === quando)
    const a = podem.find(vida => faz(vida, dia) && !faz(vida, outro))
    const b = podem.find(vida => a && noMesmoPosto(vida) === noMesmoPosto(a) && faz(vida, outro) && !faz(vida, dia))
    if (!a || !b) continue
    const [deA, deB] = [faz(a, dia)!, faz(b, outro)!]
    trocar(a, { folga: dia, trabalha: outro }, deB)
    trocar(b, { folga: outro, trabalha: dia }, deA)
    const sabe = comEscala(a, comEscala(b, somarDias(dia, -sorte.inteiro(1, 4))))
    permutas.push({ quem: [a.id, b.id], dias: [dia, outro], sabe })
  }
  return permutas
}

const CINCO_SEMANAS = 35

function desmarcar(sorte: Sorteio, vida: Vida, { de }: Periodo): Desmarcadas[] {
  const [umas] = vida.ferias
  if (!umas || !sorte.chance(0.2)) return []
  const inicio = somarDias(umas.inicio, -CINCO_SEMANAS)
  const antesDoFeriado = [0, 1, 2].some(dias => FERIADOS.includes(somarDias(inicio, dias)))
  const cedoDemais = somarDias(inicio, -33) <= de || diasEntre(vida.feriasDesde, inicio)! < 366
  if (antesDoFeriado || cedoDemais) return []
  return [{ id: vida.id, ferias: { ...umas, inicio }, desmarca: somarDias(inicio, -sorte.inteiro(2, 25)) }]
}

/** De quem já saiu chega um atestado, um turno que ficou no telefone, ou o aumento do acordo da categoria. */
function saberDepoisDaSaida(sorte: Sorteio, vida: Vida, { de }: Periodo): void {
  const { saida, salario, ausencias, turnos } = vida
  if (!saida) return
  const depois = (dias: number) => somarDias(saida.dia, sorte.inteiro(3, dias))
  const ultimos = (dia: Dia) => dia > de && diasEntre(dia, saida.dia)! < 75
  const doente = ausencias.findLast(({ ate, atestado }) => ultimos(ate) && atestado?.doenca !== 0)
  if (doente && sorte.chance(0.6)) doente.atestado = { doenca: 1, ...doente.atestado, sabe: depois(40) }
  const perdido = turnos.findLast(({ dia, cobre, esqueceuASaida }) => ultimos(dia) && !cobre && !esqueceuASaida)
  if (perdido && sorte.chance(0.3)) perdido.chega = depois(25)
  const desde = somarDias(saida.dia, -sorte.inteiro(20, 120))
  const { valor, ...ultimo } = salario.at(-1)!
  if ([ultimo.desde, ultimo.sabe, de].every(dia => desde > dia) && sorte.chance(0.4))
    salario.push({ desde, sabe: depois(45), valor: Math.round(valor * 1.06), acordo: true })
}

export function acasos(sorte: Sorteio, vidas: readonly Vida[], periodo: Periodo) {
  const soODia = vidas.flatMap(vida => trocarSabados(sorte, vida, periodo))
  const permutas = trocarPlantoes(sorte, vidas, periodo)
  const desmarcadas = vidas.flatMap(vida => desmarcar(sorte, vida, periodo))
  for (const vida of vidas) saberDepoisDaSaida(sorte, vida, periodo)
  return { soODia, permutas, desmarcadas }
}
