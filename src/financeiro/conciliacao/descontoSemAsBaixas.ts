import { inteiroPositivo } from '@/data/texto/numeros'
import { comoLista } from '@/faturamento/fatura/leitura'
import type { Recebimento } from '@/faturamento/tipos'
import type { CarimboDaConciliacao, MarcasDaConciliacao } from './tipos'

interface Titulo extends Pick<MarcasDaConciliacao, 'conciliacao' | 'conciliacoesAnteriores'> {
  descontoCentavos?: number
  recebimentos?: readonly Recebimento[]
}

/** O desconto de antes da linha do extrato, e o que ela deixou. */
export function descontoDaLinha({ antes, rateio }: CarimboDaConciliacao) {
  if (!antes || !('descontoCentavos' in antes)) return null
  const deCentavos = inteiroPositivo(antes.descontoCentavos)
  return { deCentavos, paraCentavos: rateio?.ajusteCentavos && deCentavos + rateio.ajusteCentavos }
}

/** Sai o desconto que as baixas e o extrato deram, do último ao primeiro; fica o aprovado à parte, ou depois deles. */
export function descontoSemAsBaixas(titulo: Titulo): { descontoCentavos?: number } {
  const carimbos = [...comoLista(titulo.conciliacoesAnteriores), titulo.conciliacao]
  const dados = [
    ...carimbos.flatMap(carimbo => (carimbo && descontoDaLinha(carimbo)) || []),
    ...comoLista(titulo.recebimentos).flatMap(({ desconto }) => desconto ?? []),
  ]
  let atual = inteiroPositivo(titulo.descontoCentavos)
  for (;;) {
    const ultimo = dados.findLastIndex(({ paraCentavos = atual }) => paraCentavos === atual)
    if (ultimo < 0) return { descontoCentavos: atual || undefined }
    atual = dados.splice(ultimo, 1)[0]!.deCentavos
  }
}
