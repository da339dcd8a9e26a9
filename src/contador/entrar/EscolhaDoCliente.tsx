/*
 * Lists the clients an accountant is linked to and enters the one picked. Entering records the
 * access first and then hands over to abrirCliente, which loads the page anew. With no links there
 * is only a message.
 */
import { LogIn } from 'lucide-react'
import { useState } from 'react'
import { Botao } from '@/data/ui/pagina/Botao'
import { PERFIS } from '../convidar/perfis'
import { Girando } from '../Girando'
import type { VinculoDoContador } from '../tipos'
import { abrirCliente, registrarAcessoDoContador } from './chamadas'
import { Portao } from './Portao'
import { casca } from './textos'

export function EscolhaDoCliente({ vinculos }: { vinculos: VinculoDoContador[] }) {
  // Holds the orgId being entered, or an empty string for none. Any value disables all the
  // buttons, while only the matching row shows the spinner.
  const [entrando, setEntrando] = useState('')
  async function entrar(orgId: string) {
    setEntrando(orgId)
    // Awaited because the next call leaves the page. A failed record resolves to false after two
    // attempts instead of throwing, so it delays the entry but does not block it.
    await registrarAcessoDoContador({ orgId })
    abrirCliente(orgId)
  }

  if (!vinculos.length) return <Portao>{casca.semVinculo}</Portao>
  return (
    <Portao titulo={casca.escolhaCliente}>
      <p>{casca.escolhaClienteAjuda}</p>
      <ul className="divide-y divide-slate-200 border-t border-slate-200">
        {vinculos.map(({ orgId, orgNome, perfil, empresas, empresasInfo }) => (
          <li key={orgId} className="flex items-center gap-3 py-3 last:pb-0">
            <span className="min-w-0 flex-1">
              <span className="block font-medium text-slate-900">{orgNome}</span>
              <span className="text-xs text-slate-600">
                {PERFIS[perfil].nome} · {empresas.map(id => empresasInfo[id]?.nome || id).join(', ')}
              </span>
            </span>
            <Botao
              variante="secundario"
              disabled={entrando !== ''}
              icone={entrando === orgId ? <Girando /> : <LogIn aria-hidden size={16} />}
              onClick={() => entrar(orgId)}
            >
              Entrar
            </Botao>
          </li>
        ))}
      </ul>
    </Portao>
  )
}
