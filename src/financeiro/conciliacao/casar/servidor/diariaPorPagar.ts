/*
 * Settles an event daily fee that is still waiting for payment through the bank line that paid it.
 * The reader checks that the person may see event money, then looks the fee up with the line's day
 * and the paying company's CNPJ. What it returns looks like any expense to the caller, but its
 * write goes through the fee's own pagar.
 */
import type { Empresa } from '@/cadastro/tipos'
import type { Despesa } from '@/data/lancamentos/despesa'
import { limparDocumento } from '@/data/texto/documento'
import { lerDiariaPorPagar } from '@/eventos/livros/servidor/lerDiariasPorPagar'
import { veValores } from '@/sessao/permissoes/direitos'
import { recusarSe } from '../recusa'
import { type TituloNaMesa, umaDespesa } from '../titulo'
import type { LinhaNaMesa } from './executarNaLinha'

/** Da fila, pela linha do banco que a pagou: fica paga por fora, no dia dela. Desfeita a linha, volta à fila. */
export async function lerDaFila(mesa: LinhaNaMesa, tituloId: string): Promise<TituloNaMesa | null> {
  const { t, raiz, contexto, conta, linha } = mesa
  recusarSe(!veValores(contexto.ator) && 'O seu acesso não mostra o dinheiro dos eventos: peça a quem cuida dele.')
  const empresa = conta?.empresaId && (await t.ler<Empresa>(`${raiz}/empresas/${conta.empresaId}`))
  const cnpjPagador = limparDocumento(empresa ? empresa.cnpj : '')
  const diaria = await lerDiariaPorPagar(mesa, contexto.banco, { tituloId, dia: linha.data, cnpjPagador })
  if (!diaria) return null
  const { descricao, valorCentavos } = diaria.titulo
  return {
    titulo: umaDespesa(diaria.titulo),
    gravar({ status, valorPagoCentavos, conciliacao, mesesConciliados }: Partial<Despesa>) {
      recusarSe(
        (status !== 'Pago' || valorPagoCentavos !== valorCentavos) &&
          `${descricao}: uma diária só se baixa pelo valor exato dela.`,
      )
      const { antes: _, rateio, ...daLinha } = conciliacao!
      // The apportioned share is overwritten with the fee's full value, since the check above
      // accepts no partial payment: a fee of 15000 cents carries parteCentavos 15000. Without a
      // rateio the key stays out.
      const carimbo = { ...daLinha, ...(rateio && { rateio: { ...rateio, parteCentavos: valorCentavos } }) }
      diaria.pagar(carimbo, mesesConciliados)
    },
  }
}
