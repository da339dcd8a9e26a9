/*
 * Lists clients with the state of their WhatsApp and opens the connection dialog for one at a
 * time. Two readings meet here, the clients and a map of connections by client id, and no row is
 * drawn until both exist. The dialog gets recarregar as aoMudar, so a change made there asks for
 * the connections again.
 */
import { useState } from 'react'
import { useConexoesDosAmbientes } from '@/comunicacao/atender/conexao/useConexoesDosAmbientes'
import { Selo } from '@/data/ui/avisos/Selo'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Painel } from '@/data/ui/pagina/Pagina'
import { mensagemDeErro } from '@/sessao/erros/frases'
import type { Ambiente } from '@/sessao/tipos'
import { useAmbientes } from '../console/useAmbientes'
import { JanelaDoWhatsapp } from './JanelaDoWhatsapp'
import { estadoDoWhatsapp } from './whatsappDoCliente'

/** O número oficial de cada cliente; os que ainda não têm vêm primeiro. */
export function WhatsappDosClientes() {
  const { ambientes, erro } = useAmbientes()
  const { mapa, erro: semConexoes, recarregar } = useConexoesDosAmbientes()
  const [aberto, setAberto] = useState<Ambiente | null>(null)
  if (erro) return <ErroComTentar mensagem={mensagemDeErro(erro, 'ler os clientes')} />
  // Blocks the page only when there is no map at all; an error that comes alongside a map leaves
  // the list on screen.
  if (!mapa && semConexoes)
    return <ErroComTentar mensagem={mensagemDeErro(semConexoes, 'ler o WhatsApp dos clientes')} aoTentar={recarregar} />
  // Comes after the error checks, or a failed read would look like one still loading.
  if (!ambientes || !mapa) return <Esqueleto linhas={5} altura="h-12" />
  // Not connected counts as 0 and connected as 1: for a connected a and an unconnected b, 1 - 0
  // puts b first. A client absent from the map counts as not connected. toSorted copies, leaving
  // the array from useAmbientes untouched, and ties keep their order.
  const emOrdem = ambientes.toSorted((a, b) => Number(!!mapa[a.id]?.conectado) - Number(!!mapa[b.id]?.conectado))
  return (
    <>
      <Painel>
        <ul className="divide-y divide-slate-200">
          {emOrdem.map(cliente => {
            const { texto, tom, emPalavras } = estadoDoWhatsapp(mapa[cliente.id])
            return (
              <li key={cliente.id} className="flex flex-wrap items-center gap-x-3 gap-y-1 py-2 pr-2 pl-4">
                <span className="min-w-0 flex-1">
                  <span className="block truncate font-medium text-slate-900">{cliente.nome || cliente.id}</span>
                  <span className="block truncate text-xs text-slate-600">{emPalavras}</span>
                </span>
                <Selo tom={tom}>{texto}</Selo>
                <Botao variante="escritorio" onClick={() => setAberto(cliente)}>
                  {mapa[cliente.id]?.conectado ? 'Trocar' : 'Conectar'}
                </Botao>
              </li>
            )
          })}
        </ul>
      </Painel>
      {aberto && <JanelaDoWhatsapp cliente={aberto} aoMudar={recarregar} aoFechar={() => setAberto(null)} />}
    </>
  )
}
