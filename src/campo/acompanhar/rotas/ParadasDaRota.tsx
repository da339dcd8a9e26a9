/*
 * Renders the editor for the stops of a visit route: a searchable picker that adds a post, the
 * numbered list with its move and remove buttons, and a button that reorders the list by nearest
 * neighbour. The component keeps no list of its own. An edit computes a new array with the helpers
 * of `formularioDaRota` and hands it to `aoMudar`, so the screen changes only once the parent
 * passes it back in `paradas`. Edits that can be refused go through `mudarOu`; moving and removing
 * call `aoMudar` directly.
 */
import { ArrowDown, ArrowUp, Route } from 'lucide-react'
import type { ReactNode } from 'react'
import { postosAtivos } from '@/cadastro/organizacao/situacaoDoPosto'
import { formatarDistancia, kmDaTrilha } from '@/data/mapa/rastro'
import { useToast } from '@/data/ui/avisos/toasts'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { BotaoRemover, CartaoDeLinha } from '@/data/ui/formulario/linhas'
import { SelecaoComBusca } from '@/data/ui/formulario/Selecao'
import { Botao, BotaoIcone } from '@/data/ui/pagina/Botao'
import type { Posto } from '@/escalas/tipos'
import type { ParadaDaRota } from '../../visitar/tipos'
import { comOPosto, comOutroLugar, paradasComMenosKm, semOPosto } from './formularioDaRota'

interface Props {
  paradas: ParadaDaRota[]
  postos: readonly Posto[]
  /**
   * A null name drops out of the option label, which then shows the post alone, without the dash.
   */
  nomeDoCliente: (clienteId: string) => string | null
  erro: ReactNode
  /**
   * Receives the complete new list, already renumbered; the array in `paradas` is not changed in
   * place.
   */
  aoMudar: (paradas: ParadaDaRota[]) => void
}

export function ParadasDaRota({ paradas, postos, nomeDoCliente, erro, aoMudar }: Props) {
  const notify = useToast()
  // On a refusal the toast shows the reason and the parent is not called, so the list stays as it
  // was. `frase` is announced only after a change went through, and an empty one stays silent.
  const mudarOu = (resultado: ReturnType<typeof comOPosto>, frase = '') => {
    if ('erro' in resultado) return notify(resultado.erro, 'error')
    aoMudar(resultado.paradas)
    if (frase) notify(frase)
  }
  // A stop copies its position and radius from `geo`, so a post without it could only be refused
  // by `comOPosto`. Posts already on the route do stay in the options, and choosing one again
  // shows the refusal.
  const comCerca = postosAtivos(postos, '').filter(({ geo }) => geo)
  // With 10 active posts of which 8 have `geo`, the hint speaks of 2; with none left out there is
  // no hint.
  const semCerca = postosAtivos(postos, '').length - comCerca.length
  const km = kmDaTrilha(paradas)

  return (
    <>
      <CampoForm
        label="Acrescentar posto"
        required
        error={erro}
        hint={semCerca > 0 && `${semCerca} sem cerca no mapa não aparecem: a visita só começa dentro dela.`}
      >
        <SelecaoComBusca
          value=""
          vazio="Escolha o posto"
          semOpcoes="Nenhum posto com cerca no mapa: marque-a em Postos de Serviço."
          buscar
          ordenar
          opcoes={comCerca.map(({ id, nome, clienteId }) => ({
            id,
            nome: [nome, nomeDoCliente(clienteId)].filter(Boolean).join(' — '),
          }))}
          aoEscolher={id => {
            // The picker hands back just the id, while `comOPosto` needs the post with its `geo`.
            // An id that matches no option changes nothing.
            const posto = comCerca.find(dele => dele.id === id)
            if (posto) mudarOu(comOPosto(paradas, posto, nomeDoCliente(posto.clienteId)))
          }}
        />
      </CampoForm>
      {paradas.length > 0 && (
        <ol className="flex flex-col gap-2">
          {paradas.map(({ postoId, postoNome, clienteNome, ordem }, i) => (
            <li key={postoId}>
              <CartaoDeLinha
                titulo={`${ordem}. ${postoNome}`}
                resumo={clienteNome}
                acoes={
                  <>
                    <BotaoIcone
                      title={`Subir ${postoNome}`}
                      disabled={i === 0}
                      onClick={() => aoMudar(comOutroLugar(paradas, i, i - 1))}
                    >
                      <ArrowUp aria-hidden size={16} />
                    </BotaoIcone>
                    <BotaoIcone
                      title={`Descer ${postoNome}`}
                      disabled={i === paradas.length - 1}
                      onClick={() => aoMudar(comOutroLugar(paradas, i, i + 1))}
                    >
                      <ArrowDown aria-hidden size={16} />
                    </BotaoIcone>
                    <BotaoRemover
                      aria-label={`Remover ${postoNome}`}
                      onClick={() => aoMudar(semOPosto(paradas, postoId))}
                    />
                  </>
                }
              />
            </li>
          ))}
        </ol>
      )}
      {paradas.length > 1 && (
        <div className="flex flex-wrap items-center gap-3">
          <Botao
            variante="secundario"
            icone={<Route aria-hidden size={16} />}
            onClick={() =>
              mudarOu(
                paradasComMenosKm(paradas),
                'Ordem otimizada: cada posto seguido do vizinho mais próximo (menos km).',
              )
            }
          >
            Otimizar a ordem
          </Botao>
          <span className="text-sm text-slate-600">{formatarDistancia(km * 1_000)} em linha reta</span>
        </div>
      )}
    </>
  )
}
