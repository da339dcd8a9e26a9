/*
 * Puts the help button in the app, with the count of support answers, and opens the help panel.
 * `pedido` is the state that drives it: null is closed, an empty object is open with nothing
 * chosen, and one with fields opens at an article, a part or a search. It is set by a click or by
 * parameters in the address, which an effect moves into the state and then removes.
 */
import { CircleQuestionMark } from 'lucide-react'
import { lazy, Suspense, useEffect, useState } from 'react'
import { useLocation } from 'react-router'
import { juntarClasses } from '@/data/texto/basico'
import { ContagemNoBotao } from '@/data/ui/pagina/ContagemNoBotao'
import { comParametros, useParametrosDaUrl } from '@/data/ui/parametrosDaUrl'
import { useAuth } from '@/sessao/contexto'
import { useChaveDaTela } from '@/shell/casca/telaAtual'
import { ambienteDoSuporte } from '@/shell/inicio/suporte'
import { useContagemDoSuporte } from '../../suporte/useContagemDoSuporte'
import { type PedidoDeAjuda, pedidoNoEndereco, SEM_PEDIDO } from './pedidoNoEndereco'
import { podeVerAjuda } from './podeVerAjuda'
import { rotuloDaAjuda } from './rotuloDaAjuda'

/**
 * `lazy` wants a default export and the panel has a named one, so it is wrapped here. Its code is
 * fetched the first time the panel is drawn, not with the button.
 */
const PainelDeAjuda = lazy(async () => ({ default: (await import('./PainelDeAjuda')).PainelDeAjuda }))

export function BotaoDeAjuda() {
  const { uid, orgId, role, permissoes, isSuperAdmin, ator } = useAuth()
  const { pathname } = useLocation()
  const chaveDaTela = useChaveDaTela()
  const [endereco, trocar] = useParametrosDaUrl()
  // The panel's key is made of the article and the part asked for, so a new link to another place
  // remounts it and the initial values are read again.
  const [pedido, setPedido] = useState<PedidoDeAjuda | null>(null)
  // Needs a signed-in person, a session that isn't just looking on, and permission to see the
  // help. Until all three hold there is no button and no panel.
  const pode = !!uid && !ator?.soOlha && podeVerAjuda(role, permissoes, isSuperAdmin)
  const lado = isSuperAdmin && ambienteDoSuporte() ? 'tarvo' : 'empresa'
  // Hooks can't be skipped, so without permission this one still runs and gets null as the side.
  const quantos = useContagemDoSuporte(pode ? lado : null, orgId ?? '', uid ?? '')

  // Runs again when `pode` changes, so a link opened before the session is ready waits in the
  // address until the person may see the help.
  useEffect(() => {
    const pedidoNovo = pode && pedidoNoEndereco(endereco)
    if (!pedidoNovo) return
    setPedido(pedidoNovo)
    // Replaces the history entry, so going Back doesn't bring the request up again. The changed
    // address runs the effect once more, but it finds no request and leaves the open panel alone.
    trocar(comParametros(SEM_PEDIDO), { replace: true })
  }, [pode, endereco, trocar])

  // Has to stay below all the hooks, which React needs to be called in the same order on every
  // render.
  if (!pode) return null
  const rotulo = rotuloDaAjuda(lado, quantos)
  return (
    <>
      <span className="relative inline-flex shrink-0">
        <button
          type="button"
          title={rotulo}
          aria-label={rotulo}
          aria-haspopup="dialog"
          onClick={() => setPedido({})}
          className={juntarClasses(
            'alvo-quadrado inline-flex items-center justify-center gap-1.5 rounded-md px-2 text-slate-500 transition-colors hover:bg-slate-100 hover:text-slate-900',
            // O número fica ao lado da palavra, e não por cima dela.
            quantos > 0 && 'lg:pr-6',
          )}
        >
          <CircleQuestionMark aria-hidden size={18} />
          <span className="max-lg:hidden">Ajuda</span>
        </button>
        {/* O nome do botão já diz quantos são. */}
        <span aria-hidden className="pointer-events-none">
          <ContagemNoBotao quantos={quantos} />
        </span>
      </span>
      {pedido && (
        <Suspense>
          <PainelDeAjuda
            key={`${pedido.artigo}|${pedido.foco}`}
            chaveDaTela={chaveDaTela}
            caminho={pathname}
            respostasNovas={quantos}
            aoFechar={() => setPedido(null)}
            ehDono={lado === 'tarvo'}
            artigoInicial={pedido.artigo}
            focoInicial={pedido.foco}
            buscaInicial={pedido.busca}
          />
        </Suspense>
      )}
    </>
  )
}
