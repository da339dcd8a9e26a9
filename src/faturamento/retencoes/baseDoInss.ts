/*
 * Finds the amount on which INSS is withheld, with the sentence that explains it. Deductions come
 * from `deducoesDaNota`; the contract's material clauses then decide whether they apply whole,
 * stop at a floor or are dropped. Amounts are in centavos.
 */
import { inteiroPositivo } from '@/data/texto/numeros'
import { deducoesDaNota } from './deducoes'
import type { DeducoesDaNota, RegraDeRetencao } from './tipos'

/** O menor percentual do bruto a que a base chega quando o contrato prevê material sem os valores (IN 2.110, art. 117). */
export const PISO_DA_FAMILIA: Readonly<Record<RegraDeRetencao['familia'], number>> = {
  geral: 50,
  limpeza: 80,
  'limpeza-hospitalar': 65,
  'transporte-passageiros': 30,
  monitoramento: 50,
}

export interface BaseDoInss {
  base: number
  explicacao: string
  /** Só quando foram aplicadas: a nota tem de discriminá-las para a dedução valer. */
  deducoes?: DeducoesDaNota
}

/**
 * Starts with a comma because it is fitted into the middle of the explanations; with no benefits
 * it adds nothing.
 */
function fraseDosBeneficios({ valeTransporteCentavos, alimentacaoCentavos }: DeducoesDaNota): string {
  const nomes = [valeTransporteCentavos && 'o vale-transporte', alimentacaoCentavos && 'a alimentação'].filter(Boolean)
  return nomes.length ? `, menos ${nomes.join(' e ')} discriminados na nota (IN 2.110, art. 120)` : ''
}

export function baseDoInss(brutoCentavos: number, regra: Partial<RegraDeRetencao>): BaseDoInss {
  const bruto = inteiroPositivo(brutoCentavos)
  const deducoes = deducoesDaNota(bruto, regra)
  const total = deducoes.materialCentavos + deducoes.valeTransporteCentavos + deducoes.alimentacaoCentavos
  // Deductions that reach the gross are dropped altogether, not capped: on 100_000 with 100_000
  // deducted the base stays 100_000 and `deducoes` is absent.
  if (total > 0 && total >= bruto)
    return {
      base: bruto,
      explicacao:
        'Base: o valor BRUTO — as deduções configuradas no contrato passam do valor desta nota e não foram aplicadas (só vale o que a nota discrimina — IN 2.110, arts. 116 e 120).',
    }
  const deduzida = (explicacao: string, base = bruto - total) => ({ base, explicacao, ...(total > 0 && { deducoes }) })
  const beneficios = fraseDosBeneficios(deducoes)
  if (regra.preveMaterial !== true)
    return deduzida(`Base: o valor bruto da nota${beneficios} — o contrato não prevê material (IN 2.110, art. 119).`)
  // Only the material is missing here; transport and food vouchers still come off the base.
  if (!deducoes.materialCentavos)
    return deduzida(
      `Base: o valor BRUTO da nota${beneficios}: o contrato prevê material, mas a nota não o discrimina — sem discriminação na nota não há dedução nem piso presumido (IN 2.110, art. 119, parágrafo único).`,
    )
  if (regra.contratoDiscriminaMaterial === true)
    return deduzida(
      `Base: bruto menos o material discriminado no contrato e na nota${beneficios} — sem piso (IN 2.110, art. 116).`,
    )
  // Rounded up so the base never falls below the percentage: 50% of 101 gives 51. On a gross of
  // 100_000 in `geral`, 60_000 of material would leave 40_000, so the base becomes 50_000.
  // `deducoes` still reports the full 60_000, as that is what the note itemises.
  const pisoPct = PISO_DA_FAMILIA[regra.familia ?? 'geral']
  const piso = Math.ceil((bruto * pisoPct) / 100)
  return bruto - total < piso
    ? deduzida(
        `Base no piso de ${pisoPct}% do bruto: o contrato prevê material sem os valores, e a dedução da nota levaria a base abaixo do mínimo (IN 2.110, art. 117).`,
        piso,
      )
    : deduzida(
        `Base: bruto menos o material discriminado na nota${beneficios} (o contrato prevê material sem os valores: o piso de ${pisoPct}% é o mínimo — IN 2.110, art. 117).`,
      )
}
