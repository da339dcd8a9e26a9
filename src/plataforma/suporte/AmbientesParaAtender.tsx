/*
 * Lists the client environments with a search box and lets a support person choose one to enter.
 * Choosing a client only stores it in alvo; the entry window at the end of the page asks for the
 * reason and performs the entry. The environment the person is already in shows a badge instead of
 * the button, so it can't be entered again from here.
 */
import { useState } from 'react'
import { Selo } from '@/data/ui/avisos/Selo'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { buscarEOrdenar } from '@/data/ui/listas/busca'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Painel } from '@/data/ui/pagina/Pagina'
import { MensagemVazia } from '@/data/ui/pagina/Vazio'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { useAmbientes } from '../console/useAmbientes'
import { useOndeEstou } from '../console/useOndeEstou'
import { type AmbienteAlvo, EntrarNoAmbiente } from './EntrarNoAmbiente'

export function AmbientesParaAtender() {
  const { ambientes, erro } = useAmbientes()
  const ondeEstou = useOndeEstou()
  const [busca, setBusca] = useState('')
  // Null keeps the window closed. A demonstration client arrives with its reason already filled
  // in; for others motivo is left out and the window starts without one.
  const [alvo, setAlvo] = useState<AmbienteAlvo | null>(null)
  // Tested before the missing list, because a failed read may leave no list and the placeholder
  // would then stay on screen.
  if (erro) return <ErroComTentar mensagem={mensagemDeErro(erro, 'ler os clientes')} />
  if (!ambientes) return <Esqueleto linhas={5} altura="h-12" />
  // The id is passed as extra search text, since a client without a name is listed by its id.
  const achados = buscarEOrdenar(ambientes, busca, a => a.nome, { extraDe: a => a.id, manterOrdemSemBusca: true })
  return (
    <>
      <CaixaDeBusca valor={busca} aoMudar={setBusca} placeholder="Buscar cliente…" className="max-w-md" />
      <Painel>
        <ul className="divide-y divide-slate-200">
          {achados.map(({ id, nome, demonstracao }) => (
            <li key={id} className="flex flex-wrap items-center gap-x-3 gap-y-1 py-2 pr-2 pl-4">
              <span className="min-w-0 flex-1">
                <span className="block truncate font-medium text-slate-900">{nome || id}</span>
                <span className="block truncate text-xs text-slate-500">{id}</span>
              </span>
              {demonstracao && <Selo tom="info">Demonstração</Selo>}
              {id === ondeEstou ? (
                <Selo tom="info" semPonto>
                  você está aqui
                </Selo>
              ) : (
                <Botao
                  variante="escritorio"
                  onClick={() =>
                    setAlvo({ orgId: id, nome: nome || id, ...(demonstracao && { motivo: 'demonstracao' }) })
                  }
                >
                  Entrar
                </Botao>
              )}
            </li>
          ))}
        </ul>
        {achados.length === 0 && (
          <MensagemVazia message="Nenhum cliente com esse nome." aoLimpar={() => setBusca('')} />
        )}
      </Painel>
      <EntrarNoAmbiente alvo={alvo} aoFechar={() => setAlvo(null)} />
    </>
  )
}
