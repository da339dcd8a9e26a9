/*
 * Lists the eSocial events of one person, for those whose permissions let them read the whole
 * event collection. The events are queried by the ficha's id, turned into entries by
 * `linhaDoTempoDoEsocial`, and cut to the first few until the user asks for all. An exclusion
 * entry goes back to the raw events to say what it excludes.
 */
import { onde } from '@nuvem/cliente/banco'
import { useState } from 'react'
import { dataHoraBr, mesBr } from '@/data/calendario/textos'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { juntarClasses, pluralizar } from '@/data/texto/basico'
import { corDoPonto, Selo } from '@/data/ui/avisos/Selo'
import { Botao } from '@/data/ui/pagina/Botao'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import type { EventoEsocial } from '@/esocial/tipos'
import { rotuloDoEvento, situacoesDoEvento } from '@/esocial/vocabulario'
import { useAuth } from '@/sessao/contexto'
import { leColecaoInteira } from '@/sessao/permissoes/dados'
import { codigoExcluido, type EntradaDaLinhaDoTempo, linhaDoTempoDoEsocial } from '../esocial/linhaDoTempo'
import type { PropsDaAba } from './tipos'

/**
 * How many entries show before expanding. With 7 entries, 5 appear and the button offers all 7;
 * with exactly 5 there is no button.
 */
const A_VISTA = 5

/**
 * Needs the full list of events because the excluded event is found among them. When no code comes
 * back the text falls to 'um evento', as in 'exclui um evento · cancela a contratação'.
 */
function seloDaExclusao(evento: EventoEsocial, eventos: readonly EventoEsocial[]): string {
  const codigo = codigoExcluido(evento, eventos)
  const oQue = codigo ? rotuloDoEvento(codigo) : 'um evento'
  return `exclui ${oQue}${evento.cancelaContratacao ? ' · cancela a contratação' : ''}`
}

function Entrada({ entrada, exclusao }: { entrada: EntradaDaLinhaDoTempo; exclusao: string }) {
  const { codigo, competencia, situacao, quando, recibo, substituido } = entrada
  // A situation absent from the vocabulary is shown by its raw text in the neutral tone instead of
  // breaking the row.
  const { rotulo, tom } = situacoesDoEvento[situacao] ?? { rotulo: situacao, tom: 'neutro' }
  // Falsy parts are dropped before joining, so no stray separator is left: a replaced event with
  // receipt 1.2 gives 'versão anterior · recibo 1.2', and one with neither gives '' and no second
  // line.
  const apoio = [substituido && 'versão anterior', recibo && `recibo ${recibo}`].filter(Boolean).join(' · ')
  return (
    <li className={juntarClasses('flex gap-3 py-2', substituido && 'apagado')}>
      <span aria-hidden className={juntarClasses('mt-1.5 size-2 shrink-0 rounded-full', corDoPonto[tom])} />
      <div className="min-w-0 flex-1">
        <div className="flex flex-wrap items-center gap-x-2 gap-y-0.5 text-sm">
          <span className="font-medium text-slate-900">{rotuloDoEvento(codigo)}</span>
          {exclusao && (
            <Selo semPonto quebra>
              {exclusao}
            </Selo>
          )}
          {competencia && <span className="text-slate-600 tabular-nums">{mesBr(competencia) || competencia}</span>}
          <Selo tom={tom} semPonto>
            {rotulo}
          </Selo>
          <span className="ml-auto text-xs text-slate-600 tabular-nums">{dataHoraBr(quando)}</span>
        </div>
        {apoio && <p className="text-xs break-all text-slate-600">{apoio}</p>}
      </div>
    </li>
  )
}

/** Nada aparece enquanto a pessoa não tem evento, nem para quem não lê os do governo. */
export function LinhaDoTempoDoEsocial({ ficha: { id } }: PropsDaAba) {
  const { ator } = useAuth()
  const le = ator !== null && leColecaoInteira('esocial_eventos', ator)
  // Hooks must run on every render, so a missing id or permission switches the collection to
  // `semColecao` rather than skipping the call. The '' in the filter only fills the argument in
  // that case.
  const { data: eventos } = useCollection(
    id && le ? 'esocial_eventos' : semColecao,
    onde('referencia.funcionarioId', '==', id ?? ''),
  )
  const [todas, setTodas] = useState(false)
  const entradas = linhaDoTempoDoEsocial(eventos)
  // Stays below the hooks; returning earlier would change their order between renders.
  if (!entradas.length) return null
  return (
    <SecaoDaPagina>
      <h3 className="text-sm font-semibold text-slate-900">
        Linha do tempo desta pessoa no eSocial ({pluralizar(entradas.length, 'evento', 'eventos')})
      </h3>
      <ol className="mt-1 divide-y divide-slate-100">
        {(todas ? entradas : entradas.slice(0, A_VISTA)).map(entrada => {
          // Only S-3000 entries need the raw event, since `seloDaExclusao` reads fields from it.
          // If none matches, the text is empty and `Entrada` leaves the seal out.
          const evento = entrada.codigo === 'S-3000' && eventos.find(({ id }) => id === entrada.id)
          return <Entrada key={entrada.id} entrada={entrada} exclusao={evento ? seloDaExclusao(evento, eventos) : ''} />
        })}
      </ol>
      <div className="mt-2 flex flex-wrap items-center gap-4 text-sm">
        {entradas.length > A_VISTA && (
          <Botao variante="escritorio" aria-expanded={todas} onClick={() => setTodas(!todas)}>
            {todas ? 'Mostrar só os mais recentes' : `Ver todos os ${entradas.length}`}
          </Botao>
        )}
        <LinkDeRota to="/app/esocial?aba=eventos">Abrir na Central do eSocial</LinkDeRota>
      </div>
    </SecaoDaPagina>
  )
}
