import type { Dia } from '@/data/calendario/dias'
import type { LinhaDoDocumento } from '../tiposDoMaterial'
import { emMilesimos, quantidadeDaLinha } from './quantidades'

/** O que se entregou de um item e tamanho num dia, e quanto disso já voltou. */
export interface Entrega {
  data: Dia
  quantidade: number
  quantidadeDevolvida: number
}

/**
 * Uma devolução só conta até ao que está fora, da entrega mais antiga à mais nova: a bota de antes do sistema volta sem
 * nunca ter saído. No balcão, a nova muitas vezes se escreve antes da velha, e o que vai para descarte nunca é ela.
 */
export function devolverDasEntregas<E extends Entrega>(
  entregas: readonly E[],
  linha: LinhaDoDocumento,
  dia: Dia,
): { entrega: E; quanto: number }[] {
  const ficaADeHoje = linha.natureza === 'pessoal' && linha.estado === 'descarte'
  let sobra = quantidadeDaLinha(linha)
  return entregas.flatMap(entrega => {
    const fora = emMilesimos(entrega.quantidade - entrega.quantidadeDevolvida)
    const quanto = ficaADeHoje && entrega.data === dia ? 0 : Math.min(sobra, fora)
    if (quanto <= 0) return []
    sobra = emMilesimos(sobra - quanto)
    entrega.quantidadeDevolvida = emMilesimos(entrega.quantidadeDevolvida + quanto)
    return { entrega, quanto }
  })
}
