import { type Dia, diaDaSemana, diasEntre, type Mes } from '@/data/calendario/dias'
import { diaNoFuso, horaDoInstante } from '@/data/calendario/fuso'
import { competenciaPorExtenso, DIAS_DA_SEMANA, MESES_CURTOS } from '@/data/calendario/textos'
import { comInicialMaiuscula, pluralizar } from '@/data/texto/basico'

const numeroDoDia = (dia: Dia): number => Number(dia.slice(8, 10))

/** "março"; noutro ano, "março de 2025". */
export function nomeDoMes(mes: Mes, hoje?: Dia): string {
  const porExtenso = competenciaPorExtenso(mes)
  return !hoje || hoje.slice(0, 4) === mes.slice(0, 4) ? porExtenso.split(' ')[0]! : porExtenso
}

/** "10 de março"; noutro ano, "10 de março de 2025". */
export const diaComMes = (dia: Dia, hoje?: Dia): string => `${numeroDoDia(dia)} de ${nomeDoMes(dia.slice(0, 7), hoje)}`

/** "terça, 10 de março". */
export const diaPorExtenso = (dia: Dia, hoje?: Dia): string =>
  `${DIAS_DA_SEMANA[diaDaSemana(dia)]}, ${diaComMes(dia, hoje)}`

export const semanaCurta = (dia: Dia): string => DIAS_DA_SEMANA[diaDaSemana(dia)]!.slice(0, 3)

export const mesCurto = (dia: Dia): string => MESES_CURTOS[Number(dia.slice(5, 7)) - 1]!

/** "hoje", "amanhã", "sexta, 13 de março": o que está perto se diz pela distância. */
export function diaEmPalavras(dia: Dia, hoje: Dia): string {
  const distancia = diasEntre(hoje, dia) ?? 0
  if (distancia === 0) return 'hoje'
  if (distancia === 1) return 'amanhã'
  if (distancia === -1) return 'ontem'
  return distancia > 1 && distancia < 7 ? diaPorExtenso(dia, hoje) : diaComMes(dia, hoje)
}

/** O mesmo, de um instante, com a hora de hoje e de ontem: "Hoje, 14:05". */
export function instanteEmPalavras(instante: string, hoje: Dia): string {
  const dia = diaNoFuso(instante)
  const palavra = comInicialMaiuscula(diaEmPalavras(dia, hoje))
  return (diasEntre(dia, hoje) ?? 9) < 2 ? `${palavra}, ${horaDoInstante(instante)}` : palavra
}

/** "até sexta, 13 de março", ou "passou do prazo". */
export const prazoEmPalavras = (prazo: Dia, hoje: Dia): string =>
  prazo < hoje ? `O prazo era ${diaComMes(prazo, hoje)}` : `Até ${diaEmPalavras(prazo, hoje)}`

/** "1 a 20 de abril", "28 de março a 6 de abril". */
export function diasSeguidosEmPalavras(inicio: Dia, fim: Dia, hoje: Dia): string {
  if (inicio === fim) return diaComMes(inicio, hoje)
  const comeco = inicio.slice(0, 7) === fim.slice(0, 7) ? String(numeroDoDia(inicio)) : diaComMes(inicio, hoje)
  return `${comeco} a ${diaComMes(fim, hoje)}`
}

export const quantosDias = (n: number): string => pluralizar(n, 'dia', 'dias')
