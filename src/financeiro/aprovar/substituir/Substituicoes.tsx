/*
 * Button and window with the absences still valid, where they can be cancelled and new ones
 * marked. The list comes from a live collection hook: an Admin reads the whole organisation's,
 * others read those they take part in. It is then filtered and sorted here, and the same list
 * feeds the count on the button, the rows and the form's check for crossing dates. Cancelling asks
 * for confirmation before calling the server.
 */
import { onde } from '@nuvem/cliente/banco'
import { useState } from 'react'
import { hoje } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { useCollection } from '@/data/leituras/ganchos'
import { Selo } from '@/data/ui/avisos/Selo'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { BlocoDaJanela, Janela } from '@/data/ui/janelas/Janela'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { Botao } from '@/data/ui/pagina/Botao'
import { useAuth } from '@/sessao/contexto'
import { temPapel } from '@/sessao/permissoes/ator'
import { EQUIPE } from '@/sessao/permissoes/conjuntos'
import { substituirAprovador } from './chamadas'
import { FormularioDaAusencia } from './FormularioDaAusencia'
import { aindaVale, estaEmVigor, type SubstituicaoDeAprovador } from './substituicao'

const periodoDe = ({ inicio, fim }: SubstituicaoDeAprovador) => `${diaBr(inicio)} a ${diaBr(fim)}`

/**
 * Runs inside `gravar`: the text returned is the success message, and null means the person chose
 * to keep the substitution and nothing was sent.
 */
async function cancelar(substituicao: SubstituicaoDeAprovador): Promise<string | null> {
  const { id, deNome, paraNome, motivo } = substituicao
  // The warning depends on whether the period has begun. For one from the 10th to the 20th, on the
  // 12th it says the requests go back to their usual approvers; on the 8th, that the substitution
  // won't come into effect.
  const confirmou = await pedirConfirmacao({
    tom: 'perigo',
    titulo: 'Cancelar a substituição?',
    mensagem: estaEmVigor(substituicao, hoje())
      ? `${paraNome || 'O substituto'} deixa de decidir no lugar de ${deNome || 'quem está fora'}, e os pedidos voltam para a caixa de quem tem a alçada.`
      : 'A substituição agendada não chega a valer.',
    detalhes: [
      { rotulo: 'Quem está fora', valor: deNome || '—' },
      { rotulo: 'Quem decide no lugar', valor: paraNome || '—' },
      { rotulo: 'Período', valor: periodoDe(substituicao) },
      ...(motivo ? [{ rotulo: 'Motivo', valor: motivo }] : []),
    ],
    confirmar: 'Cancelar a substituição',
    cancelar: 'Manter',
  })
  if (!confirmou) return null
  // Only the id goes: the server reads the document again and decides for itself whether it can
  // still be cancelled.
  await substituirAprovador({ acao: 'cancelar', id })
  return 'Substituição cancelada. A caixa volta ao normal em instantes.'
}

export function Substituicoes() {
  const { ator } = useAuth()
  const [aberta, setAberta] = useState(false)
  const { gravar, gravando } = useGravacao()
  // Decides three things below: which search runs, whether a row of someone else's absence gets
  // the cancel button, and whether the form lets the absent person be chosen.
  const ehAdmin = !!ator && temPapel(ator, 'Admin')
  // Each side filters on one field only. The first leaves out periods already over but brings
  // cancelled ones; the second brings both, so the validity filter below is needed in either case.
  const { data } = useCollection(
    'aprovacoes_substituicoes',
    ehAdmin ? onde('fim', '>=', hoje()) : onde('participantes', 'array-contains', ator?.uid ?? ''),
  )
  // Has to come after the hooks, because React needs the same ones on each render. That is why the
  // search above copes with a missing `ator` by using an empty uid.
  if (!ator || !temPapel(ator, ...EQUIPE)) return null
  // `filter` gives a new array, so sorting doesn't disturb the one owned by the hook. ISO days
  // sort as text in calendar order, which puts the earliest start first. For those who are not
  // Admin this list holds only their own substitutions, so the form can miss a clash between other
  // people that the server finds.
  const marcadas = data.filter(uma => aindaVale(uma, hoje())).sort((a, b) => a.inicio.localeCompare(b.inicio))
  return (
    <>
      <Botao variante="secundario" onClick={() => setAberta(true)}>
        Ausências e substitutos{marcadas.length > 0 && ` (${marcadas.length})`}
      </Botao>
      <Janela open={aberta} aoFechar={() => setAberta(false)} title="Ausências e substitutos">
        <div>
          {marcadas.length > 0 && (
            <ul aria-label="Substituições marcadas" className="divide-y divide-slate-200 text-sm">
              {marcadas.map(uma => (
                <li key={uma.id} className="flex flex-wrap items-center gap-x-3 gap-y-1 py-2 first:pt-0">
                  <div className="min-w-0 flex-1 basis-56">
                    <p className="font-medium text-slate-900">
                      {uma.paraNome} no lugar de {uma.deNome}
                    </p>
                    <p className="text-xs text-slate-600">{[periodoDe(uma), uma.motivo].filter(Boolean).join(' · ')}</p>
                  </div>
                  {estaEmVigor(uma, hoje()) ? <Selo tom="ok">Em vigor</Selo> : <Selo tom="aCaminho">Agendada</Selo>}
                  {(ehAdmin || uma.deUid === ator.uid) && (
                    <Botao
                      variante="escritorio"
                      disabled={gravando}
                      onClick={() => gravar(() => cancelar(uma), 'cancelar a substituição')}
                    >
                      Cancelar
                    </Botao>
                  )}
                </li>
              ))}
            </ul>
          )}
          <BlocoDaJanela
            titulo="Marcar uma ausência"
            apoio="Nesses dias, o substituto decide pagamentos e compras com a alçada de quem está fora."
          >
            <FormularioDaAusencia autorUid={ator.uid} ehAdmin={ehAdmin} existentes={marcadas} />
          </BlocoDaJanela>
        </div>
      </Janela>
    </>
  )
}
