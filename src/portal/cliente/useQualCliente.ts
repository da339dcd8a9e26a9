import { useCollection } from '@/data/leituras/ganchos'
import type { Filtro } from '@/data/ui/listas/opcoes'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { useAuth } from '@/sessao/contexto'

interface QualCliente {
  /** "" enquanto a equipe não escolhe. */
  clienteId: string
  nome: string
  /** O que vai na chamada ao servidor: de quem é cliente, ele já sabe. */
  pedido: { clienteId?: string }
  filtros: Filtro[]
}

/** De quem se mostra: quem é cliente vê o que é seu, e a equipe escolhe. */
export function useQualCliente(): QualCliente {
  const { role, profile } = useAuth()
  const [{ cliente }, mudar] = useFiltrosDaTela({ cliente: '' })
  const { data: clientes } = useCollection('clientes')
  const ehCliente = role === 'Cliente'
  const clienteId = (ehCliente ? profile?.clienteId : cliente) ?? ''
  return {
    clienteId,
    nome: clientes.find(({ id }) => id === clienteId)?.nome ?? '',
    pedido: ehCliente ? {} : { clienteId },
    filtros: ehCliente
      ? []
      : [
          {
            rotulo: 'Cliente',
            todos: 'Escolha…',
            valor: cliente,
            opcoes: clientes,
            aoMudar: escolhido => mudar({ cliente: escolhido }),
          },
        ],
  }
}
