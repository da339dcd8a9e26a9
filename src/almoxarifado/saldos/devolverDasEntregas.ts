import type { Dia } from '@/data/calendario/dias'
import type { DocumentoDoAlmoxarifado, LinhaDoDocumento } from '../tiposDoMaterial'
import { emMilesimos, quantidadeDaLinha } from './quantidades'

/** O que se entregou de um item e tamanho num dia, quanto disso já voltou e quanto se perdeu. */
export interface Entrega {
  data: Dia
  /** Só se não foi nesse dia: o documento escreveu-se de novo depois. */
  entregueEm?: Dia
  quantidade: number
  quantidadeDevolvida: number
  quantidadePerdida: number
}

function tirarDasEntregas<E extends Entrega>(
  entregas: readonly E[],
  linha: LinhaDoDocumento,
  como: 'quantidadeDevolvida' | 'quantidadePerdida',
): { entrega: E; quanto: number }[] {
  let sobra = quantidadeDaLinha(linha)
  return entregas.flatMap(entrega => {
    const fora = emMilesimos(entrega.quantidade - entrega.quantidadeDevolvida - entrega.quantidadePerdida)
    const quanto = Math.min(sobra, fora)
    if (quanto <= 0) return []
    sobra = emMilesimos(sobra - quanto)
    Object.assign(entrega, { [como]: emMilesimos(entrega[como] + quanto) })
    return { entrega, quanto }
  })
}

/**
 * Uma devolução só conta até ao que está fora, da entrega mais antiga à mais nova: a bota de antes do sistema volta sem
 * nunca ter saído. No balcão, a nova muitas vezes se escreve antes da velha, e o que vai para descarte nunca é ela.
 */
export function devolverDasEntregas<E extends Entrega>(entregas: readonly E[], linha: LinhaDoDocumento, dia: Dia) {
  const ficaADeHoje = linha.natureza === 'pessoal' && linha.estado === 'descarte'
  const podemVoltar = ficaADeHoje ? entregas.filter(({ data, entregueEm = data }) => entregueEm !== dia) : entregas
  return tirarDasEntregas(podemVoltar, linha, 'quantidadeDevolvida')
}

/** O que se repõe por extravio já não está com ninguém: encerra as entregas anteriores, da mais antiga à mais nova. */
export const reporNasEntregas = <E extends Entrega>(
  entregas: readonly E[],
  linha: LinhaDoDocumento,
  { motivo }: Pick<DocumentoDoAlmoxarifado, 'motivo'>,
) => (motivo === 'extravio' ? tirarDasEntregas(entregas, linha, 'quantidadePerdida') : [])
