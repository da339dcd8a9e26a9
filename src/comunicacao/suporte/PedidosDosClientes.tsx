import { useCallback, useMemo } from 'react'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { useAmbientes } from '@/plataforma/console/useAmbientes'
import { CaixaDePedidos } from './CaixaDePedidos'

/** Os pedidos de todos os clientes, para a equipe da plataforma. */
export function PedidosDosClientes() {
  const { ambientes } = useAmbientes()
  const porId = useMemo(() => mapaPorId(ambientes ?? []), [ambientes])
  const nomeDaEmpresa = useCallback((orgId: string) => porId.get(orgId)?.nome ?? orgId, [porId])
  return (
    <CaixaDePedidos
      escopo="dono"
      nomeDaEmpresa={nomeDaEmpresa}
      semNenhum={<Vazio titulo="Nenhum pedido" dica="Aqui aparecem os que os clientes abrirem." />}
    />
  )
}
