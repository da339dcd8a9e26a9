import type { CarimboDaConciliacao, MarcasDaConciliacao } from '@/data/lancamentos/conciliacao'
import type { PagamentoDaDespesa } from '@/data/lancamentos/despesa'
import { inteiroPositivo } from '@/data/texto/numeros'
import { comoLista } from '../fatura/leitura'
import type { Fatura, Recebimento } from '../tipos'

interface Titulo extends Pick<MarcasDaConciliacao, 'conciliacao' | 'conciliacoesAnteriores'> {
  descontoCentavos?: number
  recebimentos?: readonly Recebimento[]
  pagamentos?: readonly PagamentoDaDespesa[]
}

/** O desconto de antes da linha do extrato, e o que ela deixou. */
export function descontoDaLinha({ antes, rateio }: CarimboDaConciliacao) {
  if (!antes || !('descontoCentavos' in antes)) return null
  const deCentavos = inteiroPositivo(antes.descontoCentavos)
  const { ajusteCentavos } = rateio ?? {}
  return { deCentavos, paraCentavos: ajusteCentavos === undefined ? undefined : deCentavos + ajusteCentavos }
}

/** Sai o desconto que as baixas e o extrato deram, do último ao primeiro; fica o aprovado à parte, ou depois deles. */
export function descontoSemAsBaixas(titulo: Titulo): { descontoCentavos?: number } {
  const carimbos = [...comoLista(titulo.conciliacoesAnteriores), titulo.conciliacao]
  const dados = [
    ...carimbos.flatMap(carimbo => (carimbo && descontoDaLinha(carimbo)) || []),
    ...comoLista(titulo.recebimentos ?? titulo.pagamentos).flatMap(({ desconto }) => desconto ?? []),
  ]
  let atual = inteiroPositivo(titulo.descontoCentavos)
  for (;;) {
    const ultimo = dados.findLastIndex(({ paraCentavos = atual }) => paraCentavos === atual)
    if (ultimo < 0) return { descontoCentavos: atual || undefined }
    atual = dados.splice(ultimo, 1)[0]!.deCentavos
  }
}

/** O desconto desce a tanto, e com ele o que cada baixa deu: desfazê-la tira só o que ainda é dela. */
export function baixarODesconto(fatura: Fatura, paraCentavos: number): Partial<Fatura> {
  const ate = (centavos: number) => Math.min(centavos, paraCentavos)
  const noCarimbo = (carimbo: CarimboDaConciliacao): CarimboDaConciliacao => {
    const dado = descontoDaLinha(carimbo)
    if (!dado?.paraCentavos) return carimbo
    const deCentavos = ate(dado.deCentavos)
    const rateio = { ...carimbo.rateio!, ajusteCentavos: ate(dado.paraCentavos) - deCentavos }
    return { ...carimbo, rateio, antes: { ...carimbo.antes, descontoCentavos: deCentavos || null } }
  }
  const { conciliacao, conciliacoesAnteriores, recebimentos } = fatura
  return {
    descontoCentavos: paraCentavos || undefined,
    ...(conciliacao && { conciliacao: noCarimbo(conciliacao) }),
    ...(conciliacoesAnteriores && { conciliacoesAnteriores: conciliacoesAnteriores.map(noCarimbo) }),
    ...(recebimentos && {
      recebimentos: recebimentos.map(({ desconto, ...baixa }) => ({
        ...baixa,
        ...(desconto && {
          desconto: { deCentavos: ate(desconto.deCentavos), paraCentavos: ate(desconto.paraCentavos) },
        }),
      })),
    }),
  }
}
