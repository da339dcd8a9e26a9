/*
 * Lets the user tick the clients that receive a publication, with a search box over the list. The
 * search text is local state, while the chosen ids belong to the parent, which gets a whole new
 * list from escolherCliente at each tick.
 */
import { useState } from 'react'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { GrupoForm } from '@/data/ui/formulario/CampoForm'
import { LinhaDeMarcar, NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { NOME_DA_CENTRAL_CONTABIL } from '@/sessao/permissoes/telas/contador'
import { escolherCliente } from '../formularioDePublicacao'
import type { ClienteComCentral } from './useBaseFiscal'

interface Props {
  clientes: readonly ClienteComCentral[]
  escolhidos: readonly string[]
  mudar: (escolhidos: string[]) => void
  /** A lista não se leu. */
  erro?: string
  erroDoCampo?: string | false | null
}

export function EscolhaDeClientes({ clientes, escolhidos, mudar, erro, erroDoCampo }: Props) {
  const [busca, setBusca] = useState('')
  // Tested before the empty list, so a failed read is not shown as having no clients. Both returns
  // come after useState, because hooks must run in the same order on each render.
  if (erro) return <Aviso gravidade="impede">{erro} — feche a janela e toque em “Atualizar”.</Aviso>
  if (!clientes.length)
    return <NotaDoFormulario>Nenhum cliente com a {NOME_DA_CENTRAL_CONTABIL} ligada foi encontrado.</NotaDoFormulario>
  const procurado = busca.toLowerCase()
  // Counts the chosen ids and not the visible rows, so ticks hidden by the search still show in
  // the label.
  const quantos = `${escolhidos.length} ${escolhidos.length === 1 ? 'escolhido' : 'escolhidos'}`
  return (
    <GrupoForm label={`Clientes que recebem (até 20) — ${quantos}`} error={erroDoCampo}>
      <CaixaDeBusca valor={busca} aoMudar={setBusca} placeholder="procurar cliente" />
      <div className="mt-1 max-h-56 overflow-y-auto">
        {clientes
          .filter(({ id, nome }) => `${nome} ${id}`.toLowerCase().includes(procurado))
          .map(({ id, nome }) => (
            <LinhaDeMarcar
              key={id}
              checked={escolhidos.includes(id)}
              aoMudar={marcado => mudar(escolherCliente(escolhidos, id, marcado))}
            >
              {nome}
            </LinhaDeMarcar>
          ))}
      </div>
    </GrupoForm>
  )
}
