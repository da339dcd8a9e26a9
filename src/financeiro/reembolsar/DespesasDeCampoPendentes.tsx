/*
 * Lists the field expenses waiting for a decision, with their count and total, and opens the
 * decision window for one of them. Which one is open lives in the URL rather than in component
 * state, so a link from elsewhere and the button on a row take the same path. Closing the window
 * just removes the parameter.
 */
import { onde } from '@nuvem/cliente/banco'
import { useSearchParams } from 'react-router'
import { diaBr } from '@/data/calendario/textos'
import { useCollection } from '@/data/leituras/ganchos'
import { pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Botao } from '@/data/ui/pagina/Botao'
import { pendentesDeCampo, tipoDaDespesaCampo, totalPendenteDeCampo } from './despesaCampo'
import { JanelaDaDecisao } from './JanelaDaDecisao'

/** `?campo=` abre uma delas: é para onde a caixa de aprovações manda. */
export function DespesasDeCampoPendentes() {
  const { data } = useCollection('despesas_campo', onde('situacao', '==', 'pendente'))
  const [busca, setBusca] = useSearchParams()
  const pendentes = pendentesDeCampo(data)
  // Looked up among the pending ones only: an id that is unknown or already decided opens nothing.
  const aberta = pendentes.find(({ id }) => id === busca.get('campo'))

  function abrir(id?: string) {
    // Works on a copy of the current parameters, so the others in the address survive.
    const nova = new URLSearchParams(busca)
    if (id) nova.set('campo', id)
    else nova.delete('campo')
    // Replaces the history entry, so the back button leaves the page instead of reopening windows
    // one by one.
    setBusca(nova, { replace: true })
  }

  if (!pendentes.length) return null
  // The window is keyed by expense id, so moving to another expense mounts a fresh one and nothing
  // typed for the previous one carries over.
  return (
    <>
      <details className="cartao py-0 text-sm">
        <summary className="cursor-pointer py-3 font-medium text-slate-900">
          {pluralizar(pendentes.length, 'despesa de campo espera', 'despesas de campo esperam')} decisão ·{' '}
          {formatarCentavos(totalPendenteDeCampo(pendentes))}
        </summary>
        <ul className="divide-y divide-slate-200 border-t border-slate-200">
          {pendentes.map(({ id, tipo, descricao, porNome, data, valorCentavos }) => (
            <li key={id} className="flex flex-wrap items-center justify-end gap-x-4 gap-y-1 py-2">
              <p className="min-w-0 flex-1 basis-56 break-words">
                {tipoDaDespesaCampo(tipo).rotulo} — {descricao}
                <span className="block text-xs text-slate-600">
                  {porNome} · {diaBr(data)}
                </span>
              </p>
              <span className="tabular-nums">{formatarCentavos(valorCentavos)}</span>
              <Botao variante="escritorio" onClick={() => abrir(id)}>
                Conferir
              </Botao>
            </li>
          ))}
        </ul>
      </details>
      {aberta && <JanelaDaDecisao key={aberta.id} gasto={aberta} aoFechar={() => abrir()} />}
    </>
  )
}
