import { type Dia, diasEntre } from '@/data/calendario/dias'
import { palavras, paraComparar, pluralizar } from '@/data/texto/basico'
import type { ModoDeTransporte, TarifaVt } from '../tipos'
import { MODOS_DE_TRANSPORTE } from './cartoes'
import { registrosDe } from './valeTransporte'

const unica = <T>(lista: readonly T[]): T | undefined => (lista.length === 1 ? lista[0] : undefined)
const linhasDe = ({ linhas }: TarifaVt): readonly string[] => (Array.isArray(linhas) ? linhas : [])

/**
 * A tarifa de um trecho traçado: a que cita o número da linha; das que não citam nenhum, a única do modo, a que tem o
 * nome da operadora ou a da prefeitura. Na dúvida, nenhuma: um trecho sem tarifa avisa, um com a tarifa errada não.
 */
export function acharTarifa(
  tabela: readonly TarifaVt[],
  modo: ModoDeTransporte,
  operadora: string,
  linha: string,
): TarifaVt | undefined {
  const doModo = registrosDe(tabela).filter(tarifa => tarifa.modo === modo)
  const numero = paraComparar(linha)
  const daLinha = doModo.find(tarifa => linhasDe(tarifa).some(citada => paraComparar(citada) === numero))
  const gerais = doModo.filter(tarifa => !linhasDe(tarifa).length)
  const doRotulo = palavras(MODOS_DE_TRANSPORTE[modo])
  const proprias = palavras(operadora).filter(palavra => palavra.length > 3 && !doRotulo.includes(palavra))
  return (
    daLinha ??
    unica(gerais) ??
    unica(gerais.filter(({ nome }) => palavras(nome).some(palavra => proprias.includes(palavra)))) ??
    unica(gerais.filter(({ atualizaPeloFeed }) => atualizaPeloFeed))
  )
}

/** A linha que recebe o preço da prefeitura: a marcada para isso, ou a única do modo. */
export function tarifaQueOFeedAtualiza(tabela: readonly TarifaVt[], modo: ModoDeTransporte): TarifaVt | undefined {
  const doModo = registrosDe(tabela).filter(tarifa => tarifa.modo === modo)
  return doModo.find(({ atualizaPeloFeed }) => atualizaPeloFeed) ?? unica(doModo)
}

/** As passagens sobem uma vez por ano, cada uma no seu mês. */
const DIAS_ATE_CONFERIR = 180

export const precisaConferir = ({ conferidoEm }: TarifaVt, hoje: Dia): boolean =>
  (diasEntre(conferidoEm, hoje) ?? DIAS_ATE_CONFERIR) >= DIAS_ATE_CONFERIR

export function resumoDasTarifas(tarifas: readonly TarifaVt[], hoje: Dia): string {
  const semValor = tarifas.filter(({ valorCentavos }) => !valorCentavos).length
  const aConferir = tarifas.filter(tarifa => precisaConferir(tarifa, hoje)).length
  return [
    pluralizar(tarifas.length, 'tarifa', 'tarifas'),
    semValor && `${semValor} sem valor`,
    aConferir && `${aConferir} para conferir o preço`,
    !semValor && !aConferir && 'todas com valor e conferidas',
  ]
    .filter(Boolean)
    .join(' · ')
}

/** O espaço não separa: há linha chamada "Linha 2". */
export const lerNumerosDasLinhas = (texto: string): string[] => [
  ...new Set(texto.split(/[,;\n]/).flatMap(linha => linha.trim() || [])),
]
