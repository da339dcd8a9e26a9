import { consultarBaseNaData } from '@/data/base/consulta'
import type { BaseParaCalculo, EscopoDaLinha } from '@/data/base/linhas'
import { TRIBUTOS, type TributoRetido } from '@/data/base/tributosRetidos'
import type { Dia } from '@/data/calendario/dias'
import { ajustesDaCentral } from '@/data/contador/mapeamentos'
import { entradaDoMapa } from '@/data/contador/seloDoCampo'
import type { Contrato, ItemDeRetencao } from '../../tipos'
import { regraDoContrato } from '../regra'
import type { ItemPelaLei } from './calcularPelaLei'

interface Nota {
  fonte: BaseParaCalculo
  escopos: EscopoDaLinha[]
  dia: Dia
  contrato: Contrato | null | undefined
  /** O que ele retém nesta nota. */
  doContrato: readonly ItemDeRetencao[]
  /** Só quando o contrato não diz a alíquota: o padrão dele não é a do município. */
  issSemAliquota: ItemPelaLei | null
}

/**
 * O que o contador publica chega ao contrato, e por isso, onde ele decidiu, vale o contrato. Se só disse que se retém e a
 * lei concorda, o valor continua a ser o dela. O que ele decide para a empresa não chega ao contrato que herdou outra
 * coisa: o "sim" que não está lá não acaba com o que a lei manda reter.
 */
export function comAsDecisoesDoContador(
  daLei: Record<TributoRetido, ItemPelaLei>,
  { fonte, escopos, dia, contrato, doContrato, issSemAliquota }: Nota,
): Record<TributoRetido, ItemPelaLei> {
  if (!fonte.politica) return daLei
  function decidido(chave: string): unknown {
    const lido = consultarBaseNaData(chave, dia, fonte, { escopos })
    return lido.tipo === 'valor' && lido.degrau !== 'global' ? lido.valor : null
  }
  const regra = regraDoContrato(contrato)
  /** Também o "não" do contrato que o contador viu e aceitou. */
  const estaNoContrato = (campo: `${TributoRetido}Retido`) =>
    regra?.[campo] || !!entradaDoMapa(contrato, ajustesDaCentral, `retencoes.${campo}`)
  const itens = { ...daLei }
  for (const tipo of TRIBUTOS) {
    const calc = doContrato.filter(({ id }) => id === tipo)
    const concordam = calc.length > 0 && 'calc' in daLei[tipo]
    const aliquotaDele = tipo === 'pcc' && calc.length > 0 && decidido('retencao.csrf.aliquota_total') !== null
    const retem = decidido(`retencao.sofre.${tipo}`)
    const simQueNaoChegou = retem === true && !calc.length && !estaNoContrato(`${tipo}Retido`)
    if (concordam ? !aliquotaDele : retem === null || simQueNaoChegou) continue
    if (tipo === 'iss' && calc.length && issSemAliquota && !('nao' in issSemAliquota)) {
      itens.iss = issSemAliquota
      continue
    }
    const centavos = calc.reduce((soma, item) => soma + item.valorCentavos, 0)
    itens[tipo] = { calc, centavos, motivo: 'publicado pelo contador' }
  }
  return itens
}
