import { Aviso } from '@/data/ui/avisos/Aviso'
import { useAuth } from '@/sessao/contexto'
import { limitesDe } from '@/sessao/permissoes/limites'

/** As faturas são de clientes, e as contas a pagar, da empresa: a quem só vê alguns clientes falta receita, e não custo. */
export function AvisoDeParteDosClientes() {
  const { ator } = useAuth()
  if (!ator || !limitesDe(ator).clientes.length) return null
  return (
    <Aviso>
      <b>Seu acesso vê só alguns clientes.</b> Estão aqui as faturas deles e as contas a pagar de todos: o resultado e o
      saldo não são os da empresa.
    </Aviso>
  )
}
