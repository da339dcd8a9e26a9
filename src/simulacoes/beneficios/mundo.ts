import { type Dia, diaDaSemana, diasEntre, type Mes, proximaCompetencia, somarDias } from '@/data/calendario/dias'
import type { Sorteio } from '@/data/demonstracao/sorteio'
import { MUNDO } from '../mundos'
import {
  comEscala,
  type Troca as DiasTrocados,
  deFerias,
  type Fato,
  fimDe,
  naData,
  noContrato,
  noutroDia,
  type Turno,
  trabalhaNoDia,
  type Vida,
} from '../salarios/mundo'

/* O que a empresa combinou com quem trabalha, e os dias que cada um trocou ou fez a mais. Não sabe de vales devidos, nem do sistema. */

export interface Troca extends DiasTrocados {
  sabe: Dia
}

/** Ninguém sabe, quando começa, até quando dura. */
export interface Afastamento {
  de: Dia
  ate: Dia
  sabe: Dia
  sabeDaVolta: Dia
}

export interface Conducao {
  /** Além do ônibus, apanha o trem, com o cartão de outra operadora. */
  trem: boolean
  afastamento?: Afastamento
  /** Quantas passagens por dia. */
  viagens: Fato<number>[]
  /** Há quem vá a pé, e um dia mude de ideia. */
  querVale: Fato<boolean>[]
  /** Vazio, enquanto não tem nenhum. */
  cartao: Fato<string>[]
  trocas: Troca[]
  /** As folgas que trabalhou sem outra no lugar. */
  dobras: ReadonlySet<Dia>
}

/** Os valores mudam no dia 1º, e às vezes sabem-se semanas depois. */
export interface Combinado {
  passagem: Fato<number>[]
  refeicao: Fato<number>[]
  trem: Fato<number>[]
  pessoas: ReadonlyMap<string, Conducao>
}

interface Periodo {
  de: Dia
  ate: Dia
}

const mesAoAcaso = (sorte: Sorteio, { de, ate }: Periodo): Mes =>
  proximaCompetencia(somarDias(de, sorte.inteiro(0, Math.max(0, diasEntre(de, ate)! - 31))).slice(0, 7))

/** Muda num mês ao acaso; quem o tem de escrever sabe-o antes, ou só depois. */
function mudar<T>(sorte: Sorteio, periodo: Periodo, fatos: Fato<T>[], valor: T): void {
  const desde = `${mesAoAcaso(sorte, periodo)}-01`
  const sabe = somarDias(desde, sorte.chance(0.6) ? -sorte.inteiro(1, 20) : sorte.inteiro(1, 45))
  if (sabe > periodo.de && desde <= periodo.ate) fatos.push({ desde, sabe, valor })
}

/** Só quem folga ao fim de semana tem um sábado para trocar. */
function viverOsSabados(sorte: Sorteio, vida: Vida, { de, ate }: Periodo, doente?: Afastamento) {
  const ausencias = [...vida.ausencias, ...(doente ? [doente] : [])]
  const [trocas, dobras] = [[] as Troca[], new Set<Dia>()]
  for (let sabado = de; sabado <= ate; sabado = somarDias(sabado, 1)) {
    const livre = diaDaSemana(sabado) === 6 && naData(vida.posto, sabado).tipoJornada === '5x2'
    const fora = deFerias(vida, sabado) || ausencias.some(umas => umas.de <= sabado && sabado <= umas.ate)
    if (!livre || fora || sabado < vida.registrada || !noContrato(vida, sabado)) continue
    const perto = vida.turnos.findIndex(({ dia }) => dia > sabado && diasEntre(sabado, dia)! < 5)
    const deCem = sorte.inteiro(1, 100)
    if (perto < 0 || deCem > 8) continue
    const turno = vida.turnos[perto]!
    const feito = noutroDia(turno, sabado)
    if (deCem > 4) dobras.add(sabado)
    else {
      const sabe = comEscala(vida, somarDias(sabado, sorte.um([-2, -1, -1, 6, 15])))
      trocas.push({ trabalha: sabado, folga: turno.dia, sabe: sabe > de ? sabe : somarDias(de, 1) })
    }
    vida.turnos.splice(perto, deCem > 4 ? 0 : 1, feito)
  }
  return { trocas, dobras }
}

/** Os dias em que já se trabalhava sem ficha, nem onde bater: só se sabem com ela. */
export const turnosSemRelogio = (vida: Vida): Turno[] =>
  Array.from({ length: Math.max(0, diasEntre(vida.admissao, vida.registrada)!) }, (_, i) => somarDias(vida.admissao, i))
    .filter(dia => trabalhaNoDia(vida, dia))
    .map(dia => ({ dia, postoId: '', entrada: 0, saida: 0, chega: somarDias(vida.registrada, -1) }))

function afastar(sorte: Sorteio, vida: Vida, periodo: Periodo): Afastamento | undefined {
  const de = somarDias(periodo.de, sorte.inteiro(3, diasEntre(periodo.de, periodo.ate)!))
  const ate = somarDias(de, sorte.inteiro(20, 70))
  const [cedo, tarde] = [somarDias(de, -35), somarDias(ate, 35)]
  if (vida.saida || vida.admissao > cedo || vida.ferias.some(umas => umas.inicio < tarde && fimDe(umas) > cedo)) return
  const fora = (dia: Dia) => de <= dia && dia <= ate
  // Quem já estava de cama tem o papel desses dias.
  const apanhadas = vida.ausencias.filter(ausencia => ausencia.de <= ate && ausencia.ate >= de)
  if (apanhadas.some(ausencia => !fora(ausencia.de) || !fora(ausencia.ate))) return
  vida.turnos = vida.turnos.filter(({ dia }) => !fora(dia))
  vida.ausencias = vida.ausencias.filter(ausencia => !apanhadas.includes(ausencia))
  return { de, ate, sabe: somarDias(de, sorte.inteiro(0, 4)), sabeDaVolta: somarDias(ate, sorte.inteiro(1, 4)) }
}

const HA_TREM = MUNDO === 'dificil'

export function combinar(sorte: Sorteio, vidas: readonly Vida[], periodo: Periodo): Combinado {
  const desde = '2025-01-01'
  const noComeco = <T>(valor: T): Fato<T>[] => [{ desde, sabe: desde, valor }]
  const [passagem, refeicao, trem] = [noComeco(4_70), noComeco(30_00), noComeco(7_40)]
  mudar(sorte, periodo, passagem, 5_00)
  if (HA_TREM) mudar(sorte, periodo, trem, 7_90)
  mudar(sorte, periodo, refeicao, 33_50)
  const porAno = diasEntre(periodo.de, periodo.ate)! / 365
  const daPessoa = (vida: Vida): Conducao => {
    const afastamento = sorte.chance(0.25 * porAno) ? afastar(sorte, vida, periodo) : undefined
    const viagens = noComeco(sorte.um([2, 2, 4]))
    if (sorte.chance(0.3 * porAno)) mudar(sorte, periodo, viagens, viagens[0]!.valor === 2 ? 4 : 2)
    const cartao = noComeco(vida.admissao > periodo.de && sorte.chance(0.5) ? '' : sorte.digitos(10))
    const chega = (desde: Dia) => cartao.push({ desde, sabe: desde, valor: sorte.digitos(10) })
    if (!cartao[0]!.valor) chega(somarDias(vida.admissao, sorte.inteiro(2, 12)))
    else if (sorte.chance(0.5 * porAno)) {
      const perdeu = somarDias(periodo.de, sorte.inteiro(5, diasEntre(periodo.de, periodo.ate)!))
      cartao.push({ desde: perdeu, sabe: perdeu, valor: '' })
      chega(somarDias(perdeu, sorte.inteiro(1, 12)))
    }
    const querVale = noComeco(!sorte.chance(0.15))
    if (!querVale[0]!.valor && sorte.chance(2 * porAno)) {
      const desde = `${mesAoAcaso(sorte, periodo)}-01`
      querVale.push({ desde, sabe: somarDias(desde, sorte.inteiro(1, 20)), valor: true })
    }
    // Antes de haver ficha não há onde o escrever.
    const conheceu = <T>(fatos: Fato<T>[]) =>
      fatos
        .filter(({ sabe }, i) => !i || noContrato(vida, sabe))
        .map((fato, i) => (i && fato.sabe < vida.registrada ? { ...fato, sabe: vida.registrada } : fato))
    return {
      trem: HA_TREM && sorte.chance(0.4),
      ...(afastamento && { afastamento }),
      ...{ viagens: conheceu(viagens), querVale: conheceu(querVale), cartao: conheceu(cartao) },
      ...viverOsSabados(sorte, vida, periodo, afastamento),
    }
  }
  return { passagem, refeicao, trem, pessoas: new Map(vidas.map(vida => [vida.id, daPessoa(vida)])) }
}
