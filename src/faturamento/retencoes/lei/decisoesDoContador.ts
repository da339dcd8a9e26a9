import { consultarBaseNaData } from '@/data/base/consulta'
import type { BaseParaCalculo, EscopoDaLinha } from '@/data/base/linhas'
import { TRIBUTOS, type TributoRetido } from '@/data/base/tributosRetidos'
import type { Dia } from '@/data/calendario/dias'
import type { ItemDeRetencao } from '../../tipos'
import type { ItemPelaLei } from './calcularPelaLei'

interface Nota {
  fonte: BaseParaCalculo
  escopos: EscopoDaLinha[]
  dia: Dia
  doContrato: readonly ItemDeRetencao[]
  /** Só quando o contrato não diz a alíquota: o padrão dele não é a do município. */
  issSemAliquota: ItemPelaLei | null
}

/**
 * O que o contador publica chega ao contrato, e por isso, onde ele decidiu, vale o contrato. Se só disse que se retém e a
 * lei concorda, o valor continua a ser o dela.
 */
export function comAsDecisoesDoContador(
  daLei: Record<TributoRetido, ItemPelaLei>,
  { fonte, escopos, dia, doContrato, issSemAliquota }: Nota,
): Record<TributoRetido, ItemPelaLei> {
  if (!fonte.politica) return daLei
  function decidiu(chave: string): boolean {
    const lido = consultarBaseNaData(chave, dia, fonte, { escopos })
    return lido.tipo === 'valor' && lido.degrau !== 'global'
  }
  const itens = { ...daLei }
  for (const tipo of TRIBUTOS) {
    const calc = doContrato.filter(({ id }) => id === tipo)
    const concordam = calc.length > 0 && 'calc' in daLei[tipo]
    const aliquotaDele = tipo === 'pcc' && calc.length > 0 && decidiu('retencao.csrf.aliquota_total')
    if (concordam ? !aliquotaDele : !decidiu(`retencao.sofre.${tipo}`)) continue
    if (tipo === 'iss' && calc.length && issSemAliquota && !('nao' in issSemAliquota)) {
      itens.iss = issSemAliquota
      continue
    }
    const centavos = calc.reduce((soma, item) => soma + item.valorCentavos, 0)
    itens[tipo] = { calc, centavos, motivo: 'publicado pelo contador' }
  }
  return itens
}
