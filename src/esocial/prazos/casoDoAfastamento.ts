/*
 * Sorts a leave into one of six cases and gives the day from which its deadline is counted; the
 * deadline itself is computed elsewhere. The checks run in order and the first that fits wins: no
 * start, a reason that does not add up days, a relapse, then length. A string in place of an
 * object says why no case was found, and suposto records an assumption made for a missing field.
 */
import { ACIDENTE, MOTIVOS_QUE_SOMAM_15_DIAS } from '@/cadastro/esocial/codigosDeAfastamento'
import { diasEntre, ehDiaIso, somarDias } from '@/data/calendario/dias'
import type { Partida } from './diaDoPrazo'
import type { FatoParaPrazo } from './fatoDeUmEvento'

export interface CasoDoAfastamento extends Partida {
  id:
    | 'termino'
    | 'demais'
    | 'recaida_apos_auxilio'
    | 'acima_de_15_dias'
    | 'mesma_doenca_em_60_dias'
    | 'trabalho_ate_15_dias'
  suposto?: string
}

/** Um texto diz por que não há caso. Na dúvida, vale a data mais cedo. */
export function casoDoAfastamento(
  { afastamento = {}, competencia }: FatoParaPrazo,
  longoAcimaDe: unknown,
): CasoDoAfastamento | string {
  const { inicio, fim, codMotAfast, origem, diaQueCompleta16 } = afastamento
  // Without a start, the end is what gets reported, and the day after it counts: a fim of
  // 2026-07-31 gives 2026-08-01, which pushes a month-based deadline one month on.
  if (!ehDiaIso(inicio)) {
    if (ehDiaIso(fim)) return { id: 'termino', dia: somarDias(fim, 1) }
    return competencia
      ? { id: 'termino', competencia, suposto: 'sem o dia do término, contei pelo mês do evento' }
      : 'o afastamento não tem início nem término legíveis'
  }
  const desdeOInicio = (id: CasoDoAfastamento['id'], suposto?: string) => ({ id, dia: inicio, dado: inicio, suposto })
  if (!MOTIVOS_QUE_SOMAM_15_DIAS.includes(codMotAfast ?? '')) return desdeOInicio('demais')
  if (afastamento.recaidaAposAuxilio) return desdeOInicio('recaida_apos_auxilio')
  // Length matters only from here on, so a missing limit does not block the cases above.
  if (!Number.isInteger(longoAcimaDe)) return 'a linha da Base não diz a partir de quantos dias o afastamento é "longo"'
  // Both ends are days of leave, hence the + 1 below: 2026-07-01 to 2026-07-15 is 14 apart, so 15
  // days and not above 15; to 2026-07-16 it is 16 days and long.
  const distancia = diasEntre(inicio, fim)
  const mesmaDoenca = afastamento.mesmaDoenca === 'S'
  if (origem === 'escala_zerada' || (distancia !== null && distancia + 1 > Number(longoAcimaDe)))
    return desdeOInicio('acima_de_15_dias')
  if (distancia === null)
    return mesmaDoenca
      ? desdeOInicio(
          'recaida_apos_auxilio',
          'sem o término e com a marca da mesma doença, contei o primeiro dia — a data mais cedo entre a série dos 60 dias e a recaída',
        )
      : desdeOInicio(
          'acima_de_15_dias',
          `sem o término não sei se passa de ${longoAcimaDe} dias: contei o 16º dia, a data mais cedo`,
        )
  if (!mesmaDoenca) return desdeOInicio(codMotAfast === ACIDENTE ? 'trabalho_ate_15_dias' : 'demais')
  return ehDiaIso(diaQueCompleta16)
    ? { ...desdeOInicio('mesma_doenca_em_60_dias'), dado: diaQueCompleta16 }
    : desdeOInicio(
        'mesma_doenca_em_60_dias',
        'não sei o dia em que a série da mesma doença completou 16 dias: contei o primeiro dia deste afastamento, a data mais cedo',
      )
}
