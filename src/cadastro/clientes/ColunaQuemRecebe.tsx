/*
 * Shows one client's receiving sectors as badges, or a warning word when there are none.
 */
import { Selo } from '@/data/ui/avisos/Selo'
import { type ClienteComContatos, contatosParaEditar } from './contatosDoCliente'
import { SETORES_DO_CLIENTE } from './setoresDoCliente'

export function ColunaQuemRecebe({ cliente }: { cliente: ClienteComContatos }) {
  const contatos = contatosParaEditar(cliente)
  // Both lists must have entries: a sector with two contacts and no notice ticked gets no badge.
  const recebem = SETORES_DO_CLIENTE.filter(({ id }) => contatos[id].contatos.length && contatos[id].avisos.length)
  if (recebem.length === 0) return <span className="text-amber-800">Ninguém</span>
  return (
    <span className="inline-flex flex-wrap gap-1">
      {recebem.map(({ id, nome }) => (
        <Selo key={id} semPonto>
          {nome}
        </Selo>
      ))}
    </span>
  )
}
