/*
 * Settles how a withholding is rounded to the centavo and splits the CSLL/COFINS/PIS one into its
 * parts. The mode is looked up in the Base for a day and a company, with a default when nothing
 * usable is published. The table of arithmetic turns that mode into the rounding that
 * aplicarAliquota takes, and partesDoPcc applies it so that the parts add up to the total it
 * returns.
 */
import { consultarBaseNaData, type PassoDaMemoria } from '@/data/base/consulta'
import type { BaseParaCalculo } from '@/data/base/linhas'
import type { Dia } from '@/data/calendario/dias'
import { aplicarAliquota, type ModoDeArredondar } from '@/data/texto/numeros'
import { valorDaLista } from '../../fatura/fatos'
import type { PartesDoPcc } from './respostas'

export const ARITMETICA_DO_MODO = {
  arredondar_o_total: 'metade_para_cima',
  truncar_por_contribuicao: 'trunca',
  metade_para_cima_por_contribuicao: 'metade_para_cima',
  metade_para_o_par_por_contribuicao: 'metade_para_o_par',
} as const satisfies Record<string, ModoDeArredondar>

export type ModoDaRetencao = keyof typeof ARITMETICA_DO_MODO

export const CHAVE_DO_ARREDONDAMENTO = 'retencao.geral.arredondamento_csrf_irrf'
const POR_PADRAO =
  'Arredondamento do centavo: arredonda o total da retenção, como o sistema sempre fez — a lei não diz como, e a escolha é do contador'

export function modoDeArredondamento(
  dia: Dia,
  fonte?: BaseParaCalculo,
  empresaId: string | null = null,
): { modo: ModoDaRetencao; memoria: PassoDaMemoria[] } {
  const lido = consultarBaseNaData(CHAVE_DO_ARREDONDAMENTO, dia, fonte, { escopos: [{ tipo: 'cnpj', id: empresaId }] })
  // Only a key of ARITMETICA_DO_MODO is accepted; another published value ends in the default, as
  // if nothing had been published.
  const modo = lido.tipo === 'valor' && valorDaLista(Object.keys(ARITMETICA_DO_MODO) as ModoDaRetencao[], lido.valor)
  return modo
    ? { modo, memoria: lido.memoria }
    : { modo: 'arredondar_o_total', memoria: [{ texto: POR_PADRAO, chave: CHAVE_DO_ARREDONDAMENTO }] }
}

export const somaDasPartes = ({ csll, cofins = 0, pis = 0 }: PartesDoPcc): number => csll + cofins + pis

/** Arredondando o total, o PIS fica com o que sobra dele. */
export function partesDoPcc(
  baseCentavos: number,
  ppm: PartesDoPcc,
  modo: ModoDaRetencao,
): { partes: PartesDoPcc; total: number } {
  const aplicar = (aliquota: number) => aplicarAliquota(baseCentavos, aliquota, ARITMETICA_DO_MODO[modo]) ?? 0
  const partes: PartesDoPcc = { csll: aplicar(ppm.csll) }
  if (ppm.cofins !== undefined) partes.cofins = aplicar(ppm.cofins)
  if (ppm.pis !== undefined) partes.pis = aplicar(ppm.pis)
  // With CSLL alone this is skipped, or a PIS of zero would appear among the parts. Example with
  // 1%, 3% and 0.65% on 1050 centavos: the total 48.825 rounds to 49, CSLL is 11 and COFINS 32, so
  // PIS becomes 6, though by itself it would round to 7.
  if (modo === 'arredondar_o_total' && (ppm.cofins ?? ppm.pis) !== undefined)
    partes.pis = aplicar(somaDasPartes(ppm)) - partes.csll - (partes.cofins ?? 0)
  return { partes, total: somaDasPartes(partes) }
}
