import type { Trabalhos } from '@nuvem/servidor/trabalhos/trabalhos'
import { emFatias } from '@/data/trabalho/emFatias'
import type { BaseDoPedido } from '../baseDoPedido'
import { comOsRegistros, compraDaPessoa, quemCompra } from '../compraDaPessoa'
import { type CompraPedida, type CompraProposta, daEmpresa, proporDasCompras } from '../montar'
import { repartirBase } from '../partesDaBase'
import type { CompraDaPessoaNoMes } from '../tipos'
import type { ComprasDeUma } from './comprasDoPedido.trabalho'

/** O mesmo que `proporCompra`, sem prender quem espera pelo servidor; a de milhares reparte-se pelas linhas de trabalho. */
export async function proporCompraEmLinhas(
  base: BaseDoPedido,
  pedida: CompraPedida,
  trabalhos: Trabalhos,
  ambiente: string,
): Promise<CompraProposta> {
  const { competencia, beneficio, empresaId, ids, periodo } = pedida
  const pessoas = quemCompra(daEmpresa(base, empresaId, competencia), competencia, beneficio, ids)
  const periodos = [null, ...(periodo ? [{ de: periodo.de, ate: periodo.ate }] : [])]
  const partes = trabalhos.partesPara(pessoas.length)
  let compras: CompraDaPessoaNoMes[][]
  if (partes < 2)
    compras = await emFatias(pessoas, func =>
      periodos.map(dias => compraDaPessoa(func, base, { competencia, beneficio, periodo: dias })),
    )
  else {
    const contas = new Map<string, ComprasDeUma[1]>()
    await trabalhos.fazerEmPartes<typeof import('./comprasDoPedido.trabalho')>(
      'comprasDoPedido',
      repartirBase(base, pessoas, partes).map(parte => ({ parte, competencia, beneficio, periodos })),
      {
        ambiente,
        aoReceber(prontas: ComprasDeUma[]) {
          for (const [id, delas] of prontas) contas.set(id, delas)
        },
      },
    )
    compras = await emFatias(pessoas, func =>
      contas.get(func.id)!.map(conta => comOsRegistros(conta, func, base, competencia)),
    )
  }
  // As do mês inteiro vêm primeiro; num avulso, as dos dias dele vêm depois.
  return proporDasCompras(base, pedida, dias => compras.map(delas => delas[dias ? 1 : 0]!))
}
