import { onde } from '@nuvem/cliente/banco'
import type { Filtro } from '@nuvem/comum/consulta'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { lerNaPagina } from '@/data/leituras/umaVez'
import { useLeitura } from '@/data/leituras/useLeitura'
import { PEDIDOS } from './blocos'
import { leitorDePedidos } from './leitor'
import type { CabecalhoDoPedido, LinhasDoPedido, PedidoBeneficio } from './tipos'

export const pedidosGuardados = leitorDePedidos(lerNaPagina)

const NENHUM: PedidoBeneficio[] = []

/**
 * Os pedidos com os valores de cada pessoa, ao vivo; filtros nulos não leem nada. Quem só precisa dos cabeçalhos usa
 * `useCollection`. Com `funcionarioId`, vêm só os pedidos dele, e de cada um o bloco em que ele está.
 */
export function usePedidos(filtros: Filtro[] | null, funcionarioId?: string) {
  const cabecalhos = useCollection<CabecalhoDoPedido>(
    filtros ? PEDIDOS : semColecao,
    ...(filtros ?? []).map(filtro => onde(...filtro)),
    ...(funcionarioId ? [onde('pessoasIds', 'array-contains', funcionarioId)] : []),
  )
  const busca = JSON.stringify([filtros, funcionarioId])
  const marcas = cabecalhos.data.map(({ id, trilha, contaAPagar }) => [id, trilha?.length, contaAPagar])
  const { atual, anterior } = useLeitura(
    filtros && !cabecalhos.carregando ? busca + JSON.stringify(marcas) : null,
    async () => (marcas.length ? pedidosGuardados.pedidos(filtros ?? [], funcionarioId) : NENHUM),
  )
  // Enquanto relê a mesma busca, a tela fica com o que tinha, ainda que fosse nada: o primeiro pedido não a desmonta.
  const data = marcas.length ? (anterior?.chave.startsWith(busca) ? anterior.valor : undefined) : NENHUM
  const erro = cabecalhos.erro ?? atual?.erro ?? null
  return { data: data ?? NENHUM, carregando: !erro && (cabecalhos.carregando || !data), erro }
}

/** As linhas congeladas na versão do pedido; nulas no rascunho. */
export function useLinhasDoPedido(pedido: Pick<CabecalhoDoPedido, 'id' | 'linhasVersao'> | null | undefined) {
  const chave = pedido?.linhasVersao ? `${pedido.id}@${pedido.linhasVersao}` : null
  const { atual, ultimoValor } = useLeitura<LinhasDoPedido | null>(chave, () => pedidosGuardados.linhas(pedido!))
  return {
    data: atual?.valor ?? null,
    /** Enquanto não chegam as desta versão, as que se tinham lido: a janela em que se escreve sobre uma delas não se fecha. */
    lidas: chave && ultimoValor?.pedidoId === pedido?.id ? ultimoValor : null,
    carregando: chave !== null && !atual,
    erro: atual?.erro ?? null,
  }
}
